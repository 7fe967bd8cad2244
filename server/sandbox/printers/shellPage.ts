import { readFileSync } from 'node:fs'
import { printPort } from '../printService/port.ts'

export const shellPath = '/sandbox/shell.js'

/**
 * The app's page as a native shell would open it. The script is added here, because the built app contains nothing for
 * simulated printers.
 */
export const withShell = (page: string) =>
  page.replace('</head>', `  <script async src="${shellPath}"></script>\n  </head>`)

export const shellScript = () =>
  readFileSync(new URL('./shell.js', import.meta.url), 'utf8').replace('PRINT_PORT', String(printPort()))
