import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { tablerIcons } from './scripts/iconPlugin.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Pure values and the server run in plain Node, in more than one time zone; the rest needs a document. */
const plain = ['src/common/**/*.test.ts', 'server/**/*.test.ts', 'scripts/**/*.test.ts']

export default defineConfig({
  plugins: [vue(), tablerIcons()],
  resolve: { alias: { '@': here('./src'), '#test': here('./tests/support') } },
  test: {
    env: { TZ: process.env.TZ ?? 'Asia/Shanghai' },
    execArgv: ['--import', here('./tests/support/clock.mjs')],
    restoreMocks: true,
    // Most files are used by many tests, and need not be compiled again for each.
    experimental: { fsModuleCache: true },
    // The machine may be busy with other work. What passes at its second try is marked "retry" in the list.
    testTimeout: 40_000,
    retry: 1,
    projects: [
      {
        extends: true,
        test: {
          name: 'plain',
          environment: 'node',
          include: plain,
          setupFiles: [here('./tests/support/waits.ts'), here('./server/unreadFields.ts')],
        },
      },
      {
        extends: true,
        test: {
          name: 'app',
          environment: 'happy-dom',
          // Websites in frames, such as that of a payment, are never asked for.
          environmentOptions: { happyDOM: { settings: { navigation: { disableChildFrameNavigation: true } } } },
          include: ['src/**/*.test.ts'],
          exclude: plain,
          setupFiles: ['timers', 'uploads', 'waits'].map((name) => here(`./tests/support/${name}.ts`)),
        },
      },
    ],
  },
})
