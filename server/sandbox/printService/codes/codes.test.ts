import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, test } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { code128, ean13 } from './linear'
import { qrCode } from './qr'

const require = createRequire(import.meta.url)
const wasmBinary = readFileSync(require.resolve('zxing-wasm/reader/zxing_reader.wasm')).buffer
prepareZXingModule({ overrides: { wasmBinary } })

/** Draws modules three pixels wide with a quiet zone, and reads them as a camera would. */
async function scanned(rows: (boolean | string)[][]) {
  const scale = 3
  const [width, height] = [(rows[0].length + 20) * scale, (rows.length + 20) * scale]
  const data = new Uint8ClampedArray(width * height * 4).fill(255)
  rows.forEach((row, y) =>
    row.forEach((dark, x) => {
      if (dark === false || dark === '0') return
      for (let dy = 0; dy < scale; dy++) {
        const left = ((y + 10) * scale + dy) * width + (x + 10) * scale
        new Uint32Array(data.buffer).fill(0xff000000, left, left + scale)
      }
    }),
  )
  const [found] = await readBarcodes({ data, width, height, colorSpace: 'srgb' } as ImageData)
  return found && [found.format, found.text]
}
const tall = (modules: string) => Array.from({ length: 30 }, () => [...modules])

test.each([
  ['Code128', 'DB2024030500012', () => tall(code128('DB2024030500012')!)],
  ['Code128', 'A12345B-7 x', () => tall(code128('A12345B-7 x')!)],
  ['Code128', '123456', () => tall(code128('123456')!)],
  ['EAN13', '6901234500011', () => tall(ean13('690123450001')!.modules)],
  ['QRCode', 'DB1', () => qrCode('DB1')!],
  [
    'QRCode',
    `https://shop.example.com/q?bill=调拨单&x=${'7'.repeat(60)}`,
    () => qrCode(`https://shop.example.com/q?bill=调拨单&x=${'7'.repeat(60)}`)!,
  ],
  ['QRCode', '长'.repeat(70), () => qrCode('长'.repeat(70))!],
])('a scanner reads the printed %s %s', async (format, text, draw) => {
  expect(await scanned(draw())).toEqual([format, text])
})

test("a text that a kind of barcode can't hold gives no barcode", () => {
  expect([code128('调拨'), ean13('6901234500018'), qrCode('x'.repeat(300))]).toEqual([undefined, undefined, undefined])
})
