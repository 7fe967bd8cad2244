import vue from '@vitejs/plugin-vue'
import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { normalizePath } from 'vite'
import { defineConfig, type Plugin } from 'vitest/config'
import { tablerIcons } from './scripts/iconPlugin.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Each project checks that its tests run at the time that `CLOCK` sets. */
const clock = 'tests/support/clock.test.ts'
/** Pure values and the server run in plain Node, in more than one time zone; the rest needs a document. */
const plain = ['src/common/**/*.test.ts', 'server/**/*.test.ts', 'scripts/**/*.test.ts']

/** These change the time zone, build the app, or ask how much memory a database has left. */
const alone = ['src/common/dayText.test.ts', 'src/components/sanitise.test.ts', 'src/localdb/invDbDiagnose.test.ts']

const support = (name: string) => here(`./tests/support/${name}`)
/** Websites in frames, such as that of a payment, are never asked for. */
const page = {
  environment: 'happy-dom',
  environmentOptions: { happyDOM: { settings: { navigation: { disableChildFrameNavigation: true } } } },
  setupFiles: ['clock.mjs', 'channels.ts', 'timers.ts', 'uploads.ts', 'waits.ts'].map(support),
}

/** Never fewer than two threads: a single one gets all files at once, and runs them in one document with the same modules. */
const twoThreads: Plugin = {
  name: 'two-threads',
  configureVitest({ vitest: { config } }) {
    if ((config.maxWorkers ?? availableParallelism() / 2) < 2) config.maxWorkers = 2
  },
}

/** Node has an empty `localStorage` from 25 on, which hides the document's outside of `vmThreads`. */
export const withoutStorage = process.allowedNodeEnvironmentFlags.has('--webstorage') ? ['--no-webstorage'] : []

// Threads have the time zone with which their process began.
process.env.TZ ??= 'Asia/Shanghai'

export default defineConfig({
  // Pictures' addresses stay as they are: on Windows there is no module "/icon.svg".
  plugins: [vue({ template: { transformAssetUrls: false } }), tablerIcons(), twoThreads],
  resolve: { alias: { '@': here('./src'), '#test': here('./tests/support') } },
  // There are no dependencies to prepare for a browser, and the search for them ends in an error.
  environments: { __vitest_vm__: { optimizeDeps: { noDiscovery: true } } },
  test: {
    // An error shows the test's own line.
    onStackTrace: (_, { file }) => !/\/(tests\/support|node_modules)\//.test(file),
    // A thread keeps the modules that it has compiled for its next files.
    pool: 'vmThreads',
    // A thread is restarted once it uses this much: eight threads without a limit need 9 GB.
    vmMemoryLimit: '600MB',
    restoreMocks: true,
    // What the app logs is shown for tests that fail.
    silent: 'passed-only',
    // Most files are used by many tests, and need not be compiled again for each.
    experimental: { fsModuleCache: true },
    reporters: ['default', normalizePath(support('secondTries.mjs'))],
    // The machine may be busy with other work. What passes at its second try is named at the end.
    testTimeout: 40_000,
    hookTimeout: 40_000,
    retry: 1,
    expect: { poll: { timeout: 10_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'plain',
          environment: 'node',
          include: [clock, ...plain],
          exclude: alone,
          setupFiles: [support('clock.mjs'), support('waits.ts'), here('./server/unreadFields.ts')],
        },
      },
      {
        extends: true,
        test: { name: 'app', ...page, include: [clock, 'src/**/*.test.ts'], exclude: [...plain, ...alone] },
      },
      {
        extends: true,
        test: { name: 'alone', ...page, include: [clock, ...alone], pool: 'forks', execArgv: withoutStorage },
      },
    ],
  },
})
