import { afterEach, expect, test, vi } from 'vitest'
import { enterGoods, findGoods, sellToGroup } from '@/pos/goods'
import { cart } from '@/pos/sale'
import { sale } from '../sale/state'
import { openPage, storeUser, type Sent } from '#test/openPage'
import { login, shop } from '#test/till'
import { groupFault } from './groupSale'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())
const t = (_key: string, text: string) => text
const terms = { id: 7, billCode: 'TG7', customer: '求是小学', restrictTypeId: 1, grouponDiscount: 0.85, brandIds: [5] }
const brandOf: Record<string, number> = { 6901: 5, 6904: 6 }
const goods = ({ fields }: Sent) => {
  const code = String(fields.barCode)
  if (code === 'R-1' || code === '6902')
    return {
      productId: 2,
      skuId: 12,
      productName: '戒指',
      barcode: '6902',
      retailPrice: 100,
      saleDate: '',
      uniqueMgt: true,
    }
  return {
    productId: 1,
    skuId: Number(code),
    productName: code === '6903' ? '帽子' : '上衣',
    barcode: code,
    retailPrice: 100,
    saleDate: '',
    brandId: brandOf[code],
  }
}

async function openTill() {
  page = await openPage('/pages/mobilePOS/POSCashier/POSCashier', {
    user: storeUser,
    storage: { posLogin: login },
    replies: {
      ...shop,
      'Price/GetProductInfoByBarcodeSinge': goods,
      'HubInvPhysicalManagement/QueryInvQty': ({ fields }: Sent) =>
        (fields.queryInvQtyDtos as { skuId: number }[]).map(({ skuId }) => ({
          skuId,
          invQty: skuId === 6903 ? 1 : 50,
        })),
    },
  })
  await vi.waitFor(() => expect(page.text()).toContain('扫描商品开始收银'))
}

test('the discount of a group sale applies only to the brands that were agreed on', async () => {
  await openTill()
  await sellToGroup(terms, [], t)
  for (const code of ['6901', '6904']) enterGoods(await findGoods(code, t), t)
  expect(cart()).toMatchObject([
    { negotiatedDiscount: 0.85, payamount: 85 },
    { negotiatedDiscount: 1, payamount: 100 },
  ])
})

test('a group sale adds agreed goods at their price, names what is short, then takes only codes', async () => {
  await openTill()
  const agreed = (barcode: string, productName: string, qty: number) => ({
    barcode,
    productName,
    qty,
    discount: 0.8,
    payamount: 80 * qty,
  })
  const refused = await sellToGroup(
    { ...terms, restrictTypeId: 2 },
    [
      { ...agreed('6901', '上衣', 40), productProperty: '绣校徽' },
      { ...agreed('6902', '戒指', 2), productProperty: null },
      agreed('6903', '帽子', 3),
    ],
    t,
  )
  expect(refused).toEqual(['帽子：可用库存数量不足'])
  expect(enterGoods(await findGoods('6901', t), t)).toMatchObject({ refusal: '团购明细约束不能使用此功能' })
  enterGoods(await findGoods('R-1', t), t)
  expect(cart()).toMatchObject([
    { qty: 40, payamount: 3200, productProperty: '绣校徽' },
    { qty: 2, payamount: 160, productProperty: '', sdPosOrderUniqueDto: [{ productUniqueCode: 'R-1' }] },
  ])
  expect(sale.currentSalesType).toBe(8)

  // Only one of the rings has its code. The other may be taken off and added again, and nothing else changes the number.
  page.replies['SdGrouponReq/Gets'] = { status: 4 }
  expect(await groupFault(t)).toContain('个唯一码')
  const ring = page.find('改价 戒指').closest('.cart-line')!
  const tap = async (button: string) => {
    ring.querySelector<HTMLButtonElement>(`[aria-label^="${button}"]`)!.click()
    await page.settle()
    return cart()[1].qty
  }
  expect([await tap('减少'), await groupFault(t)]).toEqual([1, undefined])
  expect([await tap('减少'), await tap('增加'), await tap('增加')]).toEqual([1, 2, 2])
})
