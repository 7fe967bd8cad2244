import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { checkDownloads, preloadFirstPage } from './scripts/chunkPlugins.ts'
import { tablerIcons } from './scripts/iconPlugin.ts'
import { contentPolicy, precompress, sandbox } from './scripts/vitePlugins.ts'

const firstPage = '/src/pages/signIn/LoginPage.vue'
/**
 * Hides warnings that tell nothing new to somebody who starts the app: how long plug-ins took, and that the PDF reader has an
 * `eval` for Node.
 */
const quiet = { bundlerTimings: false, eval: false }
const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  plugins: [
    // No component uses the Options API, which Vue would otherwise look for in each one that it renders.
    vue({ features: { optionsAPI: false } }),
    tablerIcons(),
    sandbox(),
    contentPolicy(),
    // Tests load the app from this machine, where compression only costs time.
    !process.env.UNCOMPRESSED && precompress(),
    preloadFirstPage(firstPage),
    checkDownloads(firstPage, { firstPage: 80 * 1024, renamed: 4 }),
    VitePWA({
      // A new version waits until the user is at sign-in or on the launcher.
      registerType: 'prompt',
      injectRegister: false,
      manifest: {
        name: '门店助手',
        short_name: '门店助手',
        lang: 'zh-CN',
        start_url: '/',
        display: 'standalone',
        background_color: '#f3f5f9',
        theme_color: '#ffffff',
        icons: [{ src: '/icon.svg', sizes: 'any', type: 'image/svg+xml', purpose: 'any' }],
      },
      workbox: {
        globPatterns: ['**/*.{js,css,html,svg,png,wasm,ogg,mp3}'],
        // Even the window that has just installed the app uses the stored pages when the host has newer ones.
        clientsClaim: true,
        maximumFileSizeToCacheInBytes: 6 * 1024 * 1024,
        // The operator may change these texts at any time. The PDF reader is as large as the app, and a PDF needs the network anyway.
        globIgnores: ['legal/**', 'assets/pdf*'],
        // The app is one page; every other address on its host is the server's own.
        navigateFallbackAllowlist: [/^\/$/],
      },
    }),
  ],
  resolve: { alias: { '@': here('./src'), '#test': here('./tests/support') } },
  build: {
    // Shop terminals keep the web view they were sold with. `src/olderBrowsers.ts` adds the functions that it lacks.
    target: 'chrome87',
    // Most packages require that their licence is included: `dist/.vite/license.md`.
    license: true,
    // The chart library is the largest chunk; `checkDownloads` checks what is loaded when.
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      checks: quiet,
      // The customer's screen is a page of its own, for a second window or screen.
      input: [here('./index.html'), here('./hybrid/html/subScreen/index.html')],
      // `common` has no side effects, nor have the components at the top of these rooms: whatever a page doesn't use of them
      // is left out of its code.
      treeshake: {
        moduleSideEffects: [{ test: /\/src\/(common\/|(dashboards|pos|print)\/\w+\.vue$)/, sideEffects: false }],
      },
      output: {
        // Code that pages share with the first start is kept apart from the table of all pages, which changes with each of them.
        codeSplitting: {
          groups: [
            // The PDF reader isn't stored on the device. The code that it shares with the app is a separate chunk, so that
            // both keep their names, and a window of the previous version still finds them on the host.
            { name: 'helpers', tags: ['$initial'], test: /@oxc-project[+/]runtime/ },
            {
              name: 'base',
              tags: ['$initial'],
              test: /\/src\/(platform|common|store|api|components|scan|start)\/|node_modules|plugin-vue/,
            },
          ],
        },
      },
    },
  },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  worker: { format: 'es', rolldownOptions: { checks: quiet } },
})
