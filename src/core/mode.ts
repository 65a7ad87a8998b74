/** Whether a class is being taught: the screen is a stage then, and nothing on it is edited. */
export const isInClass = () => document.body.classList.contains('teach-mode')
