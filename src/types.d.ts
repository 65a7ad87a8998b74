declare module 'virtual:document-body' {
  const body: string
  export default body
}

interface Window {
  /** Base address of the product's server, fixed when the document is built; empty for none. */
  TOLVANE_API?: string
  /** Set in the edition for pupils. */
  TOLVANE_ROLE_STUDENT?: boolean
  /** What was pressed on the home page before the program ran. */
  __heldPress?: MouseEvent | KeyboardEvent
}
