// npm start: installs and builds what is missing or old, then serves the app.
import { execSync, spawn } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { installPackages } from './install.mjs'

/** All that the build reads. */
const sources = ['src', 'hybrid', 'public', 'scripts', 'index.html', 'vite.config.ts', 'package-lock.json']
const newest = (path) =>
  statSync(path).isDirectory()
    ? Math.max(0, ...readdirSync(path).map((name) => newest(join(path, name))))
    : statSync(path).mtimeMs

installPackages()
if (!existsSync('dist/index.html') || statSync('dist/index.html').mtimeMs < Math.max(...sources.map(newest))) {
  console.log('Building the app…')
  execSync('npx vite build --logLevel warn --bypass-lock', { stdio: 'inherit' })
}
const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], { stdio: 'inherit' })
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
server.on('exit', (code) => process.exit(code ?? 0))
