import { expect, test } from 'vitest'
import { createServer } from '../app'
import { codeRules, goods } from './world/goods'

test('the scanner box reads codes that the goods and the system parameters agree on', async () => {
  const { app, sandbox } = createServer({})
  const codes: { kind: string; code: string }[] = await (await app.request('/sandbox/barcodes')).json()
  const { skus, uniqueCodes, batches } = goods(sandbox!.world)
  const of = (kind: string) => codes.filter((row) => row.kind === kind).map((row) => row.code)

  expect(of('条码')[0]).toBe('6901234500017')
  expect(new Set(skus.map((sku) => sku.barcode)).size).toBe(skus.length)
  for (const code of of('唯一码')) {
    expect(uniqueCodes.some((unique) => unique.productUniqueCode === code)).toBe(true)
    expect(skus.some((sku) => sku.uniqueMgt && sku.barcode === code.slice(0, -codeRules.Sys0028))).toBe(true)
    expect(code.length).toBeGreaterThanOrEqual(Number(codeRules.Sys0027))
  }
  for (const code of of('批次码')) {
    const sku = skus.find((row) => row.barcode === code.slice(0, -codeRules.Sys0035))
    expect(batches.some((batch) => batch.skuId === sku?.skuId && code.endsWith(batch.batchNo))).toBe(true)
  }
  expect([of('唯一码').length, of('批次码').length].every((count) => count > 3)).toBe(true)
})
