import { defineConfig } from 'vitest/config'

/** Users at work in a real browser, with the built app. */
export default defineConfig({
  test: {
    include: ['tests/journeys/**/*.test.ts'],
    execArgv: ['--import', new URL('../support/clock.mjs', import.meta.url).href],
    // What the app logs is shown for journeys that fail.
    silent: 'passed-only',
    // A journey's waits end by themselves. All of them together only take as long as the machine is busy.
    testTimeout: 300_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    setupFiles: ['tests/support/waits.ts', 'tests/journeys/lastLook.ts'],
    // Pictures are taken before a journey closes its pages.
    sequence: { hooks: 'list' },
    // Each journey has its own server. Only a few run at a time, so that the browser's timers stay exact.
    maxWorkers: 3,
  },
})
