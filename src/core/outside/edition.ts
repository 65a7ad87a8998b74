/** Whether this is the edition for pupils. */
export const isStudentEdition = () => !!window.TOLVANE_ROLE_STUDENT

/** Whether this edition shows an element of the markup. */
export const isInEdition = (element: Element): boolean =>
  !element.closest(`[data-edition="${isStudentEdition() ? 'teacher' : 'student'}"]`)

/**
 * The name under which this edition keeps what belongs to its user, such as work and sign-in. A website has
 * both editions, and at a shared computer a pupil mustn't find what the teacher left. Teachers have the
 * plain names.
 */
export const ownName = (name: string) => (isStudentEdition() ? `${name}.student` : name)
