declare module 'virtual:document-body' {
  const body: string
  export default body
}
