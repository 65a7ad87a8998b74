/** How this run was asked for. A detached start loses its console, so variables can say it too. */
export const isSelfTest = process.argv.includes('--smoke') || process.env.MIRETH_SMOKE === '1'

/** A script to run in the document instead of the self-test's own; empty for none. */
export const probe = process.env.MIRETH_PROBE ?? ''

/** Without the process sandbox and the graphics processor. */
export const isPlain = process.env.MIRETH_NO_SANDBOX === '1'
