// npm run bench: prints figures, each against a plain baseline of the same run. No figure makes it fail.
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { installBrowser, installPackages } from './install.mjs'

installPackages()
installBrowser()
execFileSync('npx', ['vite', 'build', '--logLevel', 'warn', '--bypass-lock'], { stdio: 'inherit' })
const wanted = process.argv[2] ?? ''
for (const file of readdirSync('scripts/bench').filter(
  (name) => name.endsWith('.ts') && !name.startsWith('_') && name.includes(wanted),
)) {
  console.log(`\n── ${file.replace('.ts', '')}`)
  await measured(file)
}

/** Runs a benchmark. If it prints no figure for a minute it is stuck, and the next one starts. */
async function measured(file) {
  const bench = spawn(process.execPath, ['--import', 'tsx', `scripts/bench/${file}`], {
    stdio: ['ignore', 'pipe', 'inherit'],
    detached: true,
    // The benchmarks import the rooms of src by `@/`.
    env: { ...process.env, TSX_TSCONFIG_PATH: 'tsconfig.node.json' },
  })
  const giveUp = () => {
    console.error('   no figure for a minute: given up')
    // Also ends the browsers that the benchmark has started.
    process.kill(-bench.pid, 'SIGKILL')
  }
  let patience = setTimeout(giveUp, 60_000)
  bench.stdout.on('data', (text) => {
    process.stdout.write(text)
    clearTimeout(patience)
    patience = setTimeout(giveUp, 60_000)
  })
  const [code] = await once(bench, 'close')
  clearTimeout(patience)
  if (code) console.error(`   ${file} ended with ${code}`)
}
