// Payments at the till: from a customer's confirmation on the phone to the next customer, and the return of an order with 200 lines.
import { orders, type Order } from '../../server/sandbox/till/orders'
import { trades } from '../../server/sandbox/till/gateway'
import {
  closeBrowser,
  openDevice,
  phone,
  plainGoods,
  signIn,
  startServer,
  tap,
  typeCode,
} from '../../tests/journeys/shop'

const app = await startServer()
const { world } = app.sandbox
const plain = plainGoods(world)
const [sku] = plain
const page = await openDevice({ ...phone, serviceWorkers: 'block' })
await signIn(page, app.address, 'manager')
await page.getByText('POS', { exact: true }).first().click()
await page.getByText('1 号收银台').waitFor()
await tap(page, '开始收银')
await page.getByText('扫描商品开始收银').waitFor()

await typeCode(page, sku.barcode)
await page.getByText('共 1 件').waitFor()
await tap(page, '结算')
await page.getByRole('button', { name: '支付宝' }).click()
await typeCode(page, '280000000000000002')
await page.getByText('等待支付').waitFor()
trades(world).at(-1)!.state = 'SUCCESS'
let began = Date.now()
await page.locator('.taken', { hasText: '退款' }).waitFor()
const noticed = Date.now() - began
began = Date.now()
await page.getByRole('button', { name: '完成收款' }).click()
await page.locator('.last-sale').waitFor()
console.log(
  `   a buyer's consent is noticed after ${noticed} ms (the till asks every 5 s), the next customer is served ${Date.now() - began} ms after the last tap`,
)

// A card for one use has paid a part: the order goes back whole, and all but one line is sold anew.
const detailList = Array.from({ length: 200 }, (_line, index) => ({
  seq: index + 1,
  skuId: sku.skuId,
  productId: sku.productId,
  saleTypeID: 4,
  qty: 1,
  retailPrice: 100,
  payPrice: 100,
  payamount: 100,
}))
const scPayList = [
  { seq: 1, payTypeId: 11, paymentId: 911, paymentName: '礼品卡', amount: 50, isOneOff: true },
  { seq: 2, payTypeId: 0, paymentId: 901, paymentName: '现金', amount: 19_950 },
]
const { id: _id, billCode: _code, ...header } = orders(world)[0]
orders(world).push({
  ...header,
  id: 899_999,
  billCode: 'XS200',
  payamount: 20_000,
  createdTime: new Date().toISOString(),
  detailList,
  scPayList,
} as unknown as Order)
await tap(page, '更多')
await page.getByText('订单查询').click()
began = Date.now()
await page.locator('.order-card', { hasText: 'XS200' }).click()
await page.locator('.sold-tick').last().waitFor()
console.log(`   an order of 200 lines opens in ${Date.now() - began} ms`)
await page.locator('.sold-tick').first().click()
began = Date.now()
await page.getByRole('button', { name: '退换货' }).click()
await page.getByText('共 -1 件').waitFor()
console.log(`   it stands in the till, with 199 lines sold anew, after ${Date.now() - began} ms`)
began = Date.now()
await page.getByRole('button', { name: '结算' }).click()
await page.getByRole('button', { name: '完成退款' }).waitFor()
console.log(`   from "结算" to what goes back ${Date.now() - began} ms`)
began = Date.now()
await page.getByRole('button', { name: '完成退款' }).click()
await page.getByRole('heading', { name: '退款成功' }).waitFor()
console.log(`   paid back after ${Date.now() - began} ms`)
await closeBrowser()
app.stop()
