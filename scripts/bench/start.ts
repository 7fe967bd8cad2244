import { closeBrowser, openDevice, phone, signIn, startServer } from '../../tests/journeys/shop'
import { buildBaseline, median, slowDown } from './_page'

/** What is loaded before the first frame, and when that frame shows. */
async function firstLoad(address: string) {
  const page = await openDevice(phone)
  await page.goto(address, { waitUntil: 'commit' })
  await page.getByRole('button', { name: '登录', exact: true }).waitFor()
  const loaded = await page.evaluate(async () => {
    const painted = () => performance.getEntriesByName('first-contentful-paint')[0]
    while (!painted()) await new Promise(requestAnimationFrame)
    const time = painted().startTime
    const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const size = files
      .filter(({ name, startTime }) => /\.(js|css)$/.test(name) && startTime < time)
      .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0)
    return { size, time }
  })
  await page.context().close()
  return loaded
}

const app = await startServer()
const vuePage = "import { createApp, h } from 'vue'\ncreateApp({ render: () => h('button', '登录') }).mount('#app')"
const emptyApp = await startServer({ dist: await buildBaseline('empty', vuePage) })
const runs = { app: [] as number[], empty: [] as number[] }
let size = 0
for (let run = 0; run < 7; run++) {
  const loaded = await firstLoad(app.address)
  size = loaded.size
  runs.app.push(loaded.time)
  runs.empty.push((await firstLoad(emptyApp.address)).time)
}
console.log(
  `   sign-in, first load: ${(size / 1024).toFixed(0)} KB of script and style before the first frame (aim: 80)`,
)
console.log(`   time against an empty Vue page: ${(median(runs.app) / median(runs.empty)).toFixed(2)} (aim: 2)`)

const page = await openDevice(phone)
await signIn(page, app.address, 'office')
await page.getByRole('button', { name: '我的' }).click()
const frames: number[] = []
for (let run = 0; run < 6; run++) {
  if (run === 1) await slowDown(page, 4)
  const help = page.getByText('帮助中心').first()
  await help.waitFor()
  const time = await help.evaluate(
    (entry) =>
      new Promise<number>((resolve) => {
        const began = performance.now()
        entry.dispatchEvent(new MouseEvent('click', { bubbles: true }))
        const look = () =>
          document.querySelector('[data-route="pages/index/help/help"] .app-bar')
            ? requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - began)))
            : requestAnimationFrame(look)
        look()
      }),
  )
  // The first run loads the page's code.
  if (run) frames.push(time)
  await page.goBack()
}
console.log(`   tap on help to its first frame, processor four times slower: ${median(frames).toFixed(0)} ms (aim: 50)`)
await closeBrowser()
app.stop()
emptyApp.stop()
