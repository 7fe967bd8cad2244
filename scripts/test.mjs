// npm test: everything that must hold before a change lands, the quick checks first.
import { spawnSync } from 'node:child_process'
import { installBrowser, installPackages } from './install.mjs'

installPackages()
installBrowser()

const nextYear = new Date().getFullYear() + 1
const steps = [
  ['samples', ['node', 'scripts/samples.mjs']],
  ['types', ['vue-tsc', '--build']],
  ['format', ['oxfmt', '--check']],
  ['lint', ['oxlint', '--deny-warnings']],
  ['promises', ['oxlint', '--type-aware', '-A', 'all', '-D', 'typescript/no-floating-promises']],
  ['rooms', ['node', 'scripts/rooms.mjs']],
  ['texts', ['node', 'scripts/texts.mjs', '--check']],
  ['tests', ['vitest', 'run']],
  ['values in UTC', ['vitest', 'run', 'src/common'], { TZ: 'UTC' }],
  // What passes today may fail on another day: `tests/support/clock.mjs`.
  ['tests on 1 January', ['vitest', 'run'], { CLOCK: `${nextYear}-01-01T02:00Z` }],
  // This leap day is a Monday as well, and in the shops the last evening of the month.
  [
    'reports on 29 February',
    ['vitest', 'run', 'clock', 'server', 'src/common', 'src/reports'],
    { CLOCK: '2044-02-29T15:30Z' },
  ],
  ['orders', ['vitest', 'run', '--config', 'tests/orders/vitest.config.ts']],
  ['build', ['vite', 'build', '--logLevel', 'warn', '--bypass-lock'], { UNCOMPRESSED: 'yes' }],
  ['old web views', ['node', 'scripts/oldWebViews.mjs']],
  ['journeys', ['vitest', 'run', '--config', 'tests/journeys/vitest.config.ts']],
  ['walks', ['node', '--import', 'tsx', 'tests/walks/run.ts', 'test']],
]
for (const [name, command, env] of steps) {
  const began = Date.now()
  console.log(`\n── ${name}`)
  const { status } = spawnSync('npx', command, { stdio: 'inherit', env: { ...process.env, ...env } })
  if (status !== 0) {
    console.error(`\n${name} failed`)
    process.exit(status ?? 1)
  }
  console.log(`   ${((Date.now() - began) / 1000).toFixed(1)} s`)
}
