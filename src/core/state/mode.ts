/** Whether a class is being taught: the screen is a stage then, and nothing on it is edited. */
export const isInClass = () => document.body.classList.contains('teach-mode')

/** Whether the panels and their tools are at hand: in class only while "工具" shows them. */
export const hasPanels = () => !isInClass() || document.body.classList.contains('teach-tools')
