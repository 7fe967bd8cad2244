// npm run bench: prints figures, each against a plain baseline of the same run. It fails nothing.
import { execFileSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { installBrowser, installPackages } from './install.mjs'

installPackages()
installBrowser()
execFileSync('npx', ['vite', 'build', '--logLevel', 'warn', '--bypass-lock'], { stdio: 'inherit' })
const wanted = process.argv[2] ?? ''
for (const file of readdirSync('scripts/bench').filter((name) => name.endsWith('.ts') && !name.startsWith('_') && name.includes(wanted))) {
  console.log(`\n── ${file.replace('.ts', '')}`)
  try {
    execFileSync(process.execPath, ['--import', 'tsx', `scripts/bench/${file}`], { stdio: 'inherit' })
  } catch (error) {
    console.error(`   ${file}: ${error.message}`)
  }
}
