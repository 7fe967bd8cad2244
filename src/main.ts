import './olderBrowsers'
import { createApp } from 'vue'
import {
  loadSettings,
  needEnglish,
  prepareSession,
  registerEnglish,
  session,
  signInPage,
  tellUncaught,
  translateUsualWords,
} from '@/api'
import {
  registerOtherPages,
  events,
  ignoreDoubleTaps,
  pages,
  registerLater,
  registerPages,
  replaceBrokenPictures,
  storage,
  reportCutPastes,
  toast,
  watchForNewVersion,
} from '@/platform'
import App from './App.vue'
import signInPages from './pages/signIn/routes'
import { firstPage } from './start/tabs'
import './styles/tokens.css'
import './styles/base.css'
import './styles/forms.css'
import './styles/frames.css'

// Sign-in shows before the table of all pages is loaded, which grows with each page.
registerPages(signInPages)
registerLater(async () => (await import('./routes')).registerAllPages())
registerEnglish(async () => (await import('./english')).english)
ignoreDoubleTaps()
reportCutPastes()
replaceBrokenPictures()
translateUsualWords()

/** In ms. A full device refuses each write: said each time, it would hide all other messages. */
const betweenWarnings = 600_000
let warnedAt = -Infinity
events.on('storageFull', () => {
  if (performance.now() - warnedAt < betweenWarnings) return
  warnedAt = performance.now()
  toast('设备存储空间不足，新的数据可能丢失，请尽快清理空间')
})

/** Nobody scans at sign-in, so this isn't loaded with that page. Without a connection it is tried again. */
const startScanning = () =>
  void import('@/scan/inputs').then(
    ({ startScanInputs }) => startScanInputs(),
    () => setTimeout(startScanning, 5000),
  )

const app = createApp(App)
app.config.errorHandler = tellUncaught

async function start() {
  prepareSession()
  void loadSettings()
  const remembers = storage.ready()
  const speaks = needEnglish()
  const goesOn = session.canGoOn()
  if (goesOn) {
    await Promise.all([remembers, speaks, registerOtherPages()])
    session.resume()
    // The address is left over from an earlier visit: nobody has to sign in now.
    if (location.hash.startsWith(`#${signInPage}`)) history.replaceState(null, '', '#')
  }
  await pages.start(goesOn ? firstPage() : signInPage)
  app.mount('#app')
  // After a reload a scan page may be open again, and the next code comes at any time.
  if (goesOn) startScanning()
  // The first frame takes a moment to reach the screen, and has the device to itself until then.
  requestAnimationFrame(() => {
    setTimeout(registerOtherPages, 100)
    if (!goesOn) setTimeout(startScanning, 100)
  })
}

async function installApp() {
  const { registerSW } = await import('virtual:pwa-register')
  watchForNewVersion(registerSW)
}

void start()
// The first page is loaded before the files that the device stores for later starts.
if (import.meta.env.PROD && 'serviceWorker' in navigator) setTimeout(installApp, 1000)
