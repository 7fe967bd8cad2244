// npm run dev: the app and the sandbox in one process, both reloaded as their files change.
import { spawn } from 'node:child_process'
import { installPackages } from './install.mjs'

installPackages()
const line = ['npx vite --port', process.env.PORT || '8080', ...process.argv.slice(2)].join(' ')
spawn(line, { stdio: 'inherit', shell: true })
