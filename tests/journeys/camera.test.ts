import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { findBrowser } from '../../scripts/browser.mjs'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { beginSelling, inShanghai, phone, signIn, startServer } from './shop'

const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')).buffer
prepareZXingModule({ overrides: { wasmBinary } })
const executablePath = findBrowser()
const folder = mkdtempSync(join(tmpdir(), 'camera-'))

let shop: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => void (shop = await startServer()))
afterAll(() => {
  shop.stop()
  rmSync(folder, { recursive: true, force: true })
})

const near = {
  viewport: { width: 640, height: 480 },
  barcode: { format: 'Code128', scale: 2 },
  style: 'padding:180px 120px',
} as const
/** An ordinary label at the distance from which a phone can focus. Its bars are 2.2 px wide. */
const from20cm = {
  viewport: { width: 1920, height: 1080 },
  barcode: { format: 'EAN13', scale: 10 },
  style: 'height:100vh;display:grid;place-content:center;transform:scale(.22)',
} as const
type View = typeof near | typeof from20cm

/** A video in which a code is held still before the camera. */
async function film(code: string, { viewport, barcode, style }: View) {
  const { svg, error } = await writeBarcode(code, barcode)
  if (error) throw new Error(error)
  const browser = await chromium.launch({ executablePath })
  const page = await browser.newPage({ viewport })
  await page.setContent(`<body style="margin:0;background:#fff"><div style="${style}">${svg}</div>`)
  const picture = await page.screenshot({ type: 'jpeg', quality: 95 })
  await browser.close()
  const path = join(folder, 'code.mjpeg')
  writeFileSync(path, Buffer.concat(Array.from({ length: 10 }, () => picture)))
  return path
}

/** A signed-in phone that holds this code before its camera. */
async function openCameraPhone(code: string, view: View = near) {
  const args = ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream']
  const browser = await chromium.launch({
    executablePath,
    args: [...args, `--use-file-for-fake-video-capture=${await film(code, view)}`],
  })
  const context = await browser.newContext({ ...phone, ...inShanghai, serviceWorkers: 'block' })
  const page = await context.newPage()
  await signIn(page, shop.address, 'manager')
  return { page, browser }
}

test('the camera reads a code under the page’s own policy', async () => {
  const code = '6901234567892'
  const { page, browser } = await openCameraPhone(code)
  await page.goto(`${shop.address}/#/pages/customScan/customScan?type=scan`)
  await page.getByRole('status').filter({ hasText: code }).waitFor()
  expect(
    await page.evaluate(() => WebAssembly.compile(new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0])).catch(String)),
  ).toMatch(/Content Security Policy|CSP|unsafe-eval|disallowed/)
  await browser.close()
})

test('a usual label is read from 20 cm', async () => {
  const code = '6901234567892'
  const { page, browser } = await openCameraPhone(code, from20cm)
  await page.goto(`${shop.address}/#/pages/customScan/customScan?type=scan`)
  await page.getByRole('status').filter({ hasText: code }).waitFor()
  await browser.close()
})

test('at the till a label that stays before the camera is sold once, until the cashier goes on', async () => {
  const { world } = shop.sandbox
  const shirt = catalogue(world).skus.find((sku) => sku.productId === 1001 && stock(world).qty(21, sku.skuId) > 4)!
  const { page, browser } = await openCameraPhone(shirt.barcode)
  await beginSelling(page)
  await page.getByRole('button', { name: '扫码', exact: true }).click()
  await page.getByRole('button', { name: '继续扫描' }).waitFor()
  // Waits for longer than the camera pauses on pages that count pieces.
  await page.waitForTimeout(3000)
  await page.goBack()
  await page.getByText('共 1 件').waitFor()
  await browser.close()
})
