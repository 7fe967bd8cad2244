import { expect, test, vi } from 'vitest'
import { shownToast } from '@/platform'
import { state } from '@/store'
import { newSale, sale } from '../sale/state'
import { playBackEnd } from '../../../tests/support/backEnd'
import { login, shop } from '../../../tests/support/till'
import { storage } from '#test/storage'
import { changeCart } from '../cart/cart'
import { cart, saleTypes, type CartLine } from '../sale/sale'
import { POSCenter } from '../counter/switches'
import { addGoods } from './addGoods'
import { buyLimitFault } from './buyLimits'
import { enterGoods } from './enterGoods'
import { stockOf } from './goodsQuestions'
import { usual } from '../sale/lineDefaults'

const t = (_key: string, text: string, ...values: unknown[]) =>
  text.replace(/\{(\d)\}/g, (_gap, at) => String(values[Number(at)]))
const line = (seq: number, skuId: number, qty: number) =>
  ({
    ...usual,
    seq,
    skuId,
    qty,
    skuName: `商品${skuId}`,
    retailPrice: 10,
    saleTypeID: 4,
    sdPosOrderUniqueDto: [],
  }) as unknown as CartLine

test('each line notes its buying limit, and exceeding one is reported without changing the cart', async () => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale())
  Object.assign(state, {
    posLogin: login,
    organizationParameter: { SD0093: '1' },
    parameterPreservation: { SD0028: { paraValue: '2' } },
  })
  Object.assign(POSCenter.POSFunctionActivationDeactivationManagement, { isOpenBuylimitProject: true })
  changeCart(() => [line(1, 11, 1), line(2, 22, 2)])
  const limit = { skuId: 11, isExceeding: false, maxQty: 3, qty: 1, tacticId: 61 }
  const { replies } = playBackEnd({ 'SdProductBuylimitTactic/JudgeProductWhetherExce': [limit] })
  expect(await buyLimitFault(t)).toBeUndefined()
  const limits = () => cart().map(({ buylimitTacticId = 0 }) => buylimitTacticId)
  expect(limits()).toEqual([61, 0])
  replies['SdProductBuylimitTactic/JudgeProductWhetherExce'] = [
    { ...limit, isExceeding: true, maxQty: 0, tacticId: 62 },
  ]
  expect(await buyLimitFault(t)).toBe('商品启用限购参数商品11可购数量为0本单购买数量1,')
  expect(limits()).toEqual([61, 0])
})

test('a limit on buying applies to goods taken in exchange, not to those that come back', async () => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale(), { currentSalesType: saleTypes.goodsBack })
  Object.assign(state, { posLogin: login, salesman: { id: 8 }, organizationParameter: { SD0093: '1' } })
  Object.assign(POSCenter.POSFunctionActivationDeactivationManagement, { isOpenBuylimitProject: true })
  playBackEnd({
    ...shop,
    'SdProductBuylimitTactic/PositivePriceSaleProductList': [],
    'SdProductBuylimitTactic/JudgeProductWhetherExce': [{ skuId: 11, isExceeding: true, maxQty: 2, qty: 3 }],
    'SdQrFood/GetOneProductProperty': [],
    'SdSoldout/GetPosSoldoutSkuInvQty': [],
  })
  for (const takesGoodsInstead of [false, true]) {
    sale.takesGoodsInstead = takesGoodsInstead
    expect(await addGoods({ barcode: '6901' }, { qty: 3 }, t)).toBe(!takesGoodsInstead)
  }
  expect(cart()).toMatchObject([{ qty: -3 }])
})

test.each([
  ['services', 0, 0, true],
  ['services', 2, 0, false],
  ['services', 1, 1, true],
  ['cakes', 2, 2, true],
  ['cakes', 2, 1, false],
  ['cakes', 4.1, 3.1, false],
])("%s declared sold out, with %d left and %d on hold, can't be sold: %s", async (kind, qty, held, isGone) => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale())
  Object.assign(state, { posLogin: login, parameterPreservation: { SD0011: { paraValue: '1' } } })
  Object.assign(POSCenter.POSFunctionActivationDeactivationManagement, { isSoldout: true })
  playBackEnd({
    'HubInvPhysicalManagement/QueryInvQty': [{ skuId: 11, invQty: 5 }],
    'SdSoldout/GetPosSoldoutSkuInvQty': [{ skuId: 11, isSoldout: true, qty }],
    'SdPosCacheorder/QueryPendingInvInfo': [{ skuId: 11, qty: held }],
  })
  const goods = {
    productId: 1,
    skuId: 11,
    productName: '拿铁',
    retailPrice: 20,
    isServiceCategory: kind === 'services',
  }
  const result = enterGoods({ goods, isPositivePrice: false, ...(await stockOf(goods)) }, t)
  expect('refusal' in result).toBe(isGone)
})

test.each([
  ['nobody counts', [], undefined],
  ['the shop has', [{ skuId: 11, invQty: 5 }], undefined],
  ['the shop lacks', [{ skuId: 12, invQty: 5 }], '请注意，销售数量大于可用库存'],
])(
  'if more may be sold than is in stock, goods that %s (%j) are added with the warning %s',
  async (_case, rows, warning) => {
    storage.set('apiUrl', { baseIP: 'https://erp.test' })
    Object.assign(sale, newSale())
    Object.assign(state, {
      posLogin: login,
      organizationParameter: { SD0157: '1' },
      parameterPreservation: { SD0010: { paraValue: '1' }, SD0028: { paraValue: '2' } },
    })
    playBackEnd({ 'HubInvPhysicalManagement/QueryInvQty': rows, 'SdSoldout/GetPosSoldoutSkuInvQty': [] })
    const goods = { productId: 1, skuId: 11, productName: '上衣', retailPrice: 100 }
    const found = { goods, isPositivePrice: false, ...(await stockOf(goods)) }
    expect(enterGoods(found, t)).toMatchObject({ line: { qty: 1 }, warning })
  },
)

test("goods chosen by hand don't block the till for more than 15 seconds when a request hangs", async () => {
  vi.useFakeTimers()
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  Object.assign(sale, newSale())
  Object.assign(state, { posLogin: login, POSButtonPermission: { NormalSales: 1 }, salesman: { id: 8 } })
  playBackEnd({
    ...shop,
    'SdQrFood/GetOneProductProperty': () => new Promise(() => {}),
    'SdSoldout/GetPosSoldoutSkuInvQty': [],
    'SalesPromotion/GetRedisAllActivite': [],
  })
  void addGoods({ barcode: '6901' }, {}, t)
  await vi.advanceTimersByTimeAsync(15_500)
  expect(shownToast.now?.text).toContain('网络没有回应')
  vi.useRealTimers()
})
