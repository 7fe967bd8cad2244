// npm start: installs and builds what is missing or old, then serves the app.
import { spawn } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { installPackages, mustRun } from './install.mjs'

/** All that the build reads. */
const sources = [
  ...['src', 'hybrid', 'public', 'scripts', 'server/securityHeaders.ts'],
  ...['index.html', 'vite.config.ts', 'package-lock.json'],
]
const newest = (path) =>
  statSync(path).isDirectory()
    ? Math.max(0, ...readdirSync(path).map((name) => newest(join(path, name))))
    : statSync(path).mtimeMs

installPackages()
// Both files must exist. An interrupted build has no service worker yet, and a failed build has a service worker but no page.
const isBuilt = existsSync('dist/index.html') && existsSync('dist/sw.js')
if (!isBuilt || newest('dist/index.html') < Math.max(...sources.map(newest))) {
  console.log('Building the app…')
  mustRun('npx vite build --logLevel warn --bypass-lock')
}
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], { stdio: 'inherit' })
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
// Passes on the exit code, so that a process manager starts the app again after a fault, such as a lack of memory.
server.on('exit', (code, signal) => process.exit(code ?? (['SIGINT', 'SIGTERM'].includes(signal) ? 0 : 1)))
