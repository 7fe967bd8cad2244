import { expect, test } from 'vitest'
import { createServer } from '../app'
import { findWave } from './bills/wave'
import { transferIn } from './bills/transfer'
import { billsOf } from './engine/bills'
import { stock } from './engine/stock'
import { members } from './memberSystem/people'
import { signIn } from './testing'
import { catalogue } from './world/catalogue'
import { codeRules, goods } from './world/goods'

test("the codes in the scanner box match the sandbox's goods and its rules for codes", async () => {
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

test('the scanner box has the codes of members and coupons, and the code just sent to a phone', async () => {
  const { app, sandbox } = createServer({})
  const { world } = sandbox!
  const manager = await signIn({ app, sandbox }, 'manager')
  const [{ cardCode, mobile, coupons }] = members(world)
  const reply = await app.request('/memberSystem/pos/SendMessageCenterSms', {
    method: 'POST',
    body: JSON.stringify({ mobile }),
    headers: { Authorization: `Bearer ${manager.token}`, 'Content-Type': 'application/json' },
  })
  const { data } = await reply.json()
  const codes: { kind: string; code: string }[] = await (await app.request('/sandbox/barcodes')).json()
  const wanted = { 核销码: 'BM1001', 会员: cardCode, 优惠券: coupons[0].couponCode, 验证码: data }
  for (const [kind, code] of Object.entries(wanted))
    expect(codes).toContainEqual(expect.objectContaining({ kind, code }))
})

test('the first codes in the scanner box can be sold in the first shop, and received with a wave', async () => {
  const { app, sandbox } = createServer({})
  const { world } = sandbox!
  const codes: { name: string; code: string }[] = await (await app.request('/sandbox/barcodes')).json()
  const [first, second] = goods(world).skus
  expect(codes.slice(0, 2).map(({ code }) => code)).toEqual([first.barcode, second.barcode])
  for (const { skuId } of [first, second]) expect(stock(world).qty(21, skuId)).toBeGreaterThan(0)

  const manager = world.accounts.find(({ login }) => login === 'manager@demo.com')!
  const wave = findWave({ world, user: manager }, codes.find(({ name }) => name === '波次')!.code)
  expect(wave.boxes[0].lines[0].line.skuId).toBe(first.skuId)

  const deliveries = billsOf(world, transferIn).filter((bill) => bill.inStockId === 21 && bill.inBillStatus === 0)
  const barcodes = deliveries.flatMap(({ lines }) => lines.map(({ skuId }) => catalogue(world).sku(skuId).barcode))
  expect(codes.map(({ code }) => code)).toEqual(expect.arrayContaining(barcodes))
})
