// @vitest-environment node
import { fileURLToPath } from 'node:url'
import { chromium, type Browser, type Page } from 'playwright-core'
import { build, type Rollup } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findBrowser } from '../../scripts/browser.mjs'

// Attacks depend on how a browser parses HTML, so they are tried in a real one.
let browser: Browser
let page: Page
beforeAll(async () => {
  const built = await build({
    configFile: false,
    logLevel: 'silent',
    define: { 'process.env.NODE_ENV': '"production"' },
    resolve: { alias: { '@': fileURLToPath(new URL('..', import.meta.url)) } },
    build: {
      write: false,
      minify: false,
      lib: { entry: 'src/components/sanitise.ts', formats: ['iife'], name: 'sanitiser' },
    },
  })
  browser = await chromium.launch({ executablePath: findBrowser() })
  page = await browser.newPage()
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '<body>' }))
  await page.goto('https://app.test/')
  await page.addScriptTag({ content: (built as Rollup.RollupOutput[])[0].output[0].code })
}, 30_000)
afterAll(() => browser?.close())

/** The page after showing the HTML and tapping its suspicious links, and whether any script ran. */
const show = (html: string) =>
  page.evaluate(async (html) => {
    const scope = globalThis as unknown as {
      attacked: boolean
      sanitiser: { sanitise: (html: string) => Promise<string> }
    }
    scope.attacked = false
    document.body.innerHTML = await scope.sanitiser.sanitise(html)
    const shown = document.body.innerHTML
    for (const link of document.querySelectorAll('a')) if (!link.href.startsWith('https:')) link.click()
    await new Promise((resolve) => setTimeout(resolve, 20))
    return { shown, attacked: scope.attacked }
  }, html)

test.each([
  ['a script', '<p>a</p><script>attacked=true</script>'],
  ['a handler', '<img src=x onerror=attacked=true>'],
  ['a script in a link', '<a href=" java&#10;script:attacked=true">a</a>'],
  [
    'a script in a drawing',
    '<svg><a xlink:href="javascript:attacked=true"><animate onbegin=attacked=true attributeName=x dur=1s></a></svg>',
  ],
  [
    'a script behind foreign markup',
    '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=attacked=true&gt;">',
  ],
  ['a frame', '<iframe srcdoc="<script>parent.attacked=true</script>"></iframe>'],
])('%s does not run', async (_case, html) => {
  const { shown, attacked } = await show(html)
  expect(attacked).toBe(false)
  expect(shown).not.toMatch(/script:|<script|<iframe|<style| on\w+=/i)
})

test('HTML can’t cover the app, ask for a password or use the app’s styles', async () => {
  const html =
    '<form action="https://evil.test"><input name=password><button class="btn main">登录</button></form>' +
    '<p id=app class="dialog-mask" style="position:fixed;top:0;color:red;background-image:url(https://evil.test/1)">会话过期</p>'
  expect((await show(html)).shown).toBe('登录<p style="color: red;">会话过期</p>')
})

test('an article keeps its formatting, and its links open in a new window', async () => {
  const article =
    '<h3 style="text-align: center;">扫码</h3><img src="data:image/png;base64,AAAA" alt="图"><table><tbody><tr><td colspan="2">a</td></tr></tbody></table>'
  expect((await show(article)).shown).toBe(article)
  expect((await show('<a href="https://help.test/1" target="_top">更多</a>')).shown).toBe(
    '<a href="https://help.test/1" target="_blank" rel="noopener noreferrer">更多</a>',
  )
})
