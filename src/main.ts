import { createApp } from 'vue'
import { loadSettings, prepareSession, session, signInPage } from '@/api'
import { events, pages, storage, toast, watchForNewVersion } from '@/platform'
import App from './App.vue'
import { registerAllPages } from './routes'
import './styles/tokens.css'
import './styles/base.css'

registerAllPages()

events.on('storageFull', () => toast('设备存储空间不足，新的数据只保留到关闭应用为止，请清理空间'))

const app = createApp(App)
app.config.errorHandler = (error, _instance, info) => console.error(info, error)

async function start() {
  prepareSession()
  await Promise.all([loadSettings(), storage.ready()])
  const goesOn = session.canGoOn()
  if (goesOn) session.resume()
  await pages.start(goesOn ? '/pages/home/home' : signInPage)
  app.mount('#app')
}
void start()

if (import.meta.env.PROD && 'serviceWorker' in navigator) {
  void import('virtual:pwa-register').then(({ registerSW }) => watchForNewVersion(registerSW))
}
