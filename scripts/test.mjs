// `npm test` runs all checks that must pass before a change is merged. `npm run check` runs only the quick ones.
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { resolve } from 'node:path'
import { installBrowser, installPackages } from './install.mjs'
import { note } from './note.mjs'
import './samples.mjs'

const isQuick = process.argv.includes('quick')
/** What `note.mjs` prints at the end. */
const notes = resolve('.cache/notes.txt')
rmSync(notes, { force: true })
process.env.NOTES = notes

installPackages()
if (!isQuick) installBrowser()

/** These run in parallel, because the type check alone needs one core for a minute. */
const quickSteps = [
  // Without --build, which compares the times of files. Files that were saved while it ran would count as checked.
  ['types of the app', 'vue-tsc -p tsconfig.app.json'],
  ['types of the server', 'vue-tsc -p tsconfig.node.json'],
  ['format', 'oxfmt --check'],
  ['lint', 'oxlint --deny-warnings'],
  ['promises', 'oxlint --type-aware -A all -D typescript/no-floating-promises'],
  ['rooms', 'node scripts/rooms.mjs'],
  ['texts', 'node scripts/texts.mjs --check'],
  ['sequences', 'vitest run --config tests/sequences/vitest.config.ts'],
  ['build', 'vite build --logLevel warn --bypass-lock', { UNCOMPRESSED: 'yes' }],
]
const newYear = { CLOCK: `${new Date().getFullYear() + 1}-01-01T02:00Z` }
const withNewest = 'npx -y -p node@26 --'
/** A newer Node, as new users install it. In CI, one of the two full test runs uses it, if it can be downloaded. */
const newestNode =
  process.env.CI && !isQuick
    ? spawnSync(`${withNewest} node --version`, { shell: true, encoding: 'utf8', timeout: 120_000 }).stdout.trim()
    : ''
if (process.env.CI && !isQuick && !newestNode)
  note("Left out: tests with the newest Node, since it can't be downloaded here.")
/** One after the other: each of them takes the whole machine. */
const longSteps = [
  ['tests', 'vitest run'],
  ['values in UTC', 'vitest run src/common', { TZ: 'UTC' }],
  // What passes today may fail on another day: `tests/support/clock.mjs`.
  [`tests on 1 January${newestNode && ` with Node ${newestNode}`}`, `${newestNode && withNewest} vitest run`, newYear],
  // This leap day is also a Monday, and in the shops' time zone it is the last evening of the month.
  ['reports on 29 February', 'vitest run clock server src/common src/reports', { CLOCK: '2044-02-29T15:30Z' }],
  ['old web views', 'node scripts/oldWebViews.mjs'],
  ['journeys in an old web view', 'node tests/journeys/oldBrowser.mjs'],
  ['walks', 'node --import tsx tests/walks/run.ts test'],
  ['journeys', 'node tests/journeys/run.mjs'],
]

const failedSteps = []
/**
 * Runs a step to its end. The output of parallel steps is shown at their end, so that their lines don't mix, and only if they
 * have failed.
 */
async function run([name, command, env], isAlone) {
  const began = Date.now()
  // Uses a shell, because on Windows the tools are scripts. `npm test` has set the path to them.
  const step = spawn(command, {
    shell: true,
    stdio: isAlone ? 'inherit' : 'pipe',
    env: { ...process.env, ...env },
  })
  const output = []
  for (const stream of [step.stdout, step.stderr]) stream?.on('data', (bytes) => output.push(bytes))
  const [status, signal] = await once(step, 'close')
  if (!isAlone) console.log(`\n── ${name}`)
  if (status !== 0) process.stdout.write(Buffer.concat(output))
  console.log(`   ${((Date.now() - began) / 1000).toFixed(1)} s`)
  if (status !== 0) failedSteps.push(`${name} (${signal ?? status})`)
}

for (const row of isQuick ? [quickSteps] : [quickSteps, ...longSteps.map((step) => [step])]) {
  console.log(`\n── ${row.map(([name]) => name).join(', ')}`)
  await Promise.all(row.map((step) => run(step, row.length === 1)))
  if (failedSteps.length) break
}
if (existsSync(notes)) process.stdout.write(readFileSync(notes))
if (failedSteps.length) {
  console.log(`\nfailed: ${failedSteps.join(', ')}`)
  process.exitCode = 1
}
