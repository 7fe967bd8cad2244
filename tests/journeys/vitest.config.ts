import { defineConfig } from 'vitest/config'

/** Users at work in a real browser, with the built app. */
export default defineConfig({
  test: {
    include: ['tests/journeys/**/*.test.ts'],
    execArgv: ['--import', new URL('../support/clock.mjs', import.meta.url).href],
    // What the app logs is shown for journeys that fail.
    silent: 'passed-only',
    // Each wait within a journey has its own time limit. How long all of them take together depends on how busy the machine is.
    testTimeout: 300_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    setupFiles: ['tests/support/waits.ts', 'tests/journeys/setup.ts'],
    // Runs the hooks in this order, so that pictures are taken before a journey closes its pages.
    sequence: { hooks: 'list' },
    // Each journey has its own server. Only a few run at a time, so that the browser's timers stay exact.
    maxWorkers: 3,
  },
})
