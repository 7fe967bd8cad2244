import { beforeEach, expect, test } from 'vitest'
import { createServer } from '../../app'
import { stock } from '../engine/stock'
import { cardOperations } from '../memberSystem/cards'
import { hold } from '../memberSystem/holds'
import { operations } from '../memberSystem/operations'
import { members } from '../memberSystem/people'
import { activitiesFor } from '../memberSystem/recharges'
import { tillRules } from '../rules/till'
import type { Fields } from '../service'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { orderFood } from './foodOrders'
import { charge, payCodes, type Trade } from './gateway'
import { stockRow } from './goods'
import { promotionOf } from './promotions/activities'
import { requestFor } from '../testing'
import { parameters } from '../engine/parameters'

let server: ReturnType<typeof createServer>
let ask: (path: string, body?: object) => Promise<unknown>

beforeEach(async () => {
  server = createServer({})
  const form = new URLSearchParams({ grant_type: 'password', username: 'manager@demo.com', password: 'demo1234' })
  const { access_token } = await (await server.app.request('/connect/token', { method: 'POST', body: form })).json()
  ask = async (path, body = {}) => {
    const headers = { Authorization: `Bearer ${access_token}` }
    const reply = await server.app.request(...requestFor(path.replace('/', ':'), body, headers))
    const { result, error } = await reply.json()
    return error ? error.message : result
  }
})

const world = () => server.sandbox!.world
/** An order of one article, paid in cash. */
const order = (billCode: unknown, article: number, qty: number, more: object = {}) => {
  const { skuId, retailPrice } = goods(world()).skus[article]
  const payamount = Math.round(retailPrice * qty * 100) / 100
  const detailList = [{ seq: 1, skuId, qty, retailPrice, payPrice: retailPrice, payamount }]
  return {
    sdPosOrderInputDto: {
      billCode,
      shopID: 11,
      stockID: 21,
      payamount,
      detailList,
      scPayList: [{ payTypeId: 0, amount: payamount }],
      ...more,
    },
  }
}

test('a sale that the till sends twice takes its goods once, and is found by its number', async () => {
  const { skuId } = goods(world()).skus[1]
  const before = stock(world()).qty(21, skuId)
  const billCode = await ask('retail/SdPosOrder/GetBillCode')
  expect(await ask('retail/SdPosOrder/AppQueryOnDuty', { billCode })).toMatchObject({ totalCount: 0 })
  expect(await ask('retail/SdPosOrder/Create', order(billCode, 1, 2))).toMatchObject({ billCode })
  expect(await ask('retail/SdPosOrder/Create', order(billCode, 1, 2))).toBe(`单号 ${billCode as string} 的订单已存在`)
  expect(await ask('retail/SdPosOrder/AppQueryOnDuty', { billCode })).toMatchObject({ totalCount: 1, payamount: 258 })
  expect(stock(world()).qty(21, skuId)).toBe(before - 2)
})

test('the rules report a paid order that was refused and one without a clerk, not a repeated one', async () => {
  const rules = tillRules(world())
  const said = () => rules.faults().filter((fault) => /refused|nobody/.test(fault))
  for (const _try of [1, 2]) await ask('retail/SdPosOrder/Create', order('XS1', 1, 1, { employeeID: 1002 }))
  expect(said()).toEqual([])
  await ask('retail/SdPosOrder/Create', order('XS2', 1, 1))
  await ask('retail/SdPosOrder/Create', order('XS3', 1, 99))
  expect(said()).toEqual([
    'nobody has sold XS2',
    expect.stringMatching(/^XS3 is refused behind 12771.00.*当前库存不足/),
  ])
})

test('a sale made before a shift handover that arrives after it is included in the next one', async () => {
  const since = Date.now()
  const billDate = new Date(since - 5000).toISOString()
  await ask('retail/SdPosOrder/Create', order('XS1', 1, 1, { billDate, posShiftId: 1 }))
  const asked = { shopId: 11, classId: 1, saleTIme: new Date(since).toISOString().replaceAll('-', '/') }
  expect(await ask('retail/SdPosShiftHandover/GetPosSaleData', asked)).toMatchObject({
    sdPosShiftHandoverPaymentDtlDto: [{ amount: 129 }],
  })
})

test('a sold set takes its parts from stock, and the parts limit how many sets there are', async () => {
  const { skus } = goods(world())
  const at = skus.findIndex(({ productName, sizeName }) => productName === '春日穿搭套装' && sizeName === 'L')
  const { skuId } = skus[at]
  const parts = Object.values(
    (await ask('basicdata/ProductCombineManagement/GetCombineItemsBySkuIds', [skuId])) as Record<
      number,
      { skuId: number }[]
    >,
  ).flat()
  expect(parts).toHaveLength(2)
  const left = () => parts.map((part) => stock(world()).qty(21, part.skuId))
  const before = left()
  expect(stockRow(world(), { skuId, stockId: 21 }).invQty).toBe(Math.min(...before))
  const sale = order(await ask('retail/SdPosOrder/GetBillCode'), at, 1)
  expect(await ask('retail/SdPosOrder/Create', sale)).toBe('春日穿搭套装 没有组成商品的明细')
  const combineList = parts.map((part) => ({ ...part, combineSkuId: skuId, dtlSeq: 1, qty: 1 }))
  await ask('retail/SdPosOrder/Create', { ...sale, combineList })
  expect(left()).toEqual(before.map((qty) => qty - 1))
})

test('an order without enough stock or with a wrong payment is refused', async () => {
  const billCode = await ask('retail/SdPosOrder/GetBillCode')
  expect(await ask('retail/SdPosOrder/Create', order(billCode, 1, 99))).toContain('当前库存不足')
  expect(await ask('retail/SdPosOrder/Create', order(billCode, 1, 1, { scPayList: [{ amount: 100 }] }))).toBe(
    '收款金额 100 与应付金额 129 不符',
  )
  parameters(world()).SD0010 = '1'
  expect(await ask('retail/SdPosOrder/Create', order(billCode, 1, 99))).toMatchObject({ billCode })
})

test('a shop that rounds totals up refunds exactly what was paid, also in parts', async () => {
  const up = { RoundStyle: 1, InterDigitNum: 0, extList: { roundDigitNum: 2 } }
  const { skuId } = goods(world()).skus[1]
  const line = (qty: number, payamount: number, more: object = {}) => ({ skuId, seq: 1, qty, payamount, ...more })
  const make = async (due: number, detailList: object[], payment: object = {}) => {
    const billCode = await ask('retail/SdPosOrder/GetBillCode')
    const scPayList = [{ seq: 1, payTypeId: 0, amount: due, ...payment }]
    const sent = { billCode, shopID: 11, stockID: 21, payamount: due, detailList, scPayList, ...up }
    return ask('retail/SdPosOrder/Create', { sdPosOrderInputDto: sent })
  }
  expect(await make(158.9, [line(3, 158.9)])).toBe('应付金额 158.9 与明细合计 159 不符')
  const { billCode: sourceBillNo } = (await make(159, [line(3, 158.9)])) as { billCode: string }
  const back = (due: number, qty: number, payamount: number) =>
    make(due, [line(-qty, -payamount, { sourceBillNo, sourceSeq: 1 })], { ofReturn: true, sourceSeq: 1 })
  expect(await back(-52, 1, 52.97)).toMatchObject({ billCode: expect.any(String) })
  expect(await back(-105, 2, 105.93)).toBe('应付金额 -105 与明细合计 -107 不符')
  expect(await back(-107, 2, 105.93)).toMatchObject({ billCode: expect.any(String) })
})

/** What the printed papers of an order show. They are requested by the order's id. */
async function paperOf(billCode: unknown) {
  const { items } = (await ask('retail/SdPosOrder/AppQueryOnDuty', { billCode })) as { items: { id: number }[] }
  return ask('retail/SdPosOrder/GetOrderPrintValue', { id: items[0].id })
}

test('a receipt shows the cash given and the change, and that of a return the amount refunded', async () => {
  const paper = async (more: object, qty = 1) => {
    const billCode = await ask('retail/SdPosOrder/GetBillCode')
    await ask('retail/SdPosOrder/Create', order(billCode, 1, qty, more))
    return paperOf(billCode)
  }
  const cash = { seq: 1, payTypeId: 0, paymentId: 901, paymentName: '现金' }
  expect(await paper({ scPayList: [{ ...cash, amount: 129, payNum: 200, changeBaseCurrency: 71 }] })).toMatchObject({
    payList: [{ paymentName: '现金', amount: '200.00' }],
    changeAmount: '71.00',
  })
  const ofReturn = { ...cash, ofReturn: true, sourceSeq: 1 }
  expect(
    await paper(
      {
        scPayList: [
          { ...ofReturn, amount: -300, payNum: -300 },
          { ...ofReturn, amount: 171, payNum: 171 },
        ],
      },
      -1,
    ),
  ).toMatchObject({ payList: [{ amount: '-129.00' }], changeAmount: '0.00' })
})

test('a receipt shows a member’s points, those that were used, and how all of it was paid', async () => {
  const [member] = members(world())
  const { respondCode } = hold(world(), member, 500, []) as { respondCode: string }
  const billCode = await ask('retail/SdPosOrder/GetBillCode')
  await ask(
    'retail/SdPosOrder/Create',
    order(billCode, 1, 1, {
      mbCardCode: member.cardCode,
      extList: { dischargeIntegral: 500, tmpCheckCode: respondCode },
      scPayList: [
        { payTypeId: 6, amount: 5, payNum: 500 },
        { payTypeId: 0, amount: 124, payNum: 200, changeBaseCurrency: 76 },
      ],
    }),
  )
  expect(await paperOf(billCode)).toMatchObject({
    availableIntegral: 31_500,
    dischargeIntegral: 500,
    retailAmount: '129.00',
    preferentialAmount: '0.00',
    actualPayamount: '124.00',
    payList: [{ amount: '5.00' }, { amount: '200.00' }],
    changeAmount: '76.00',
  })
})

test('a barcode finds its goods with their planned price, and an unknown one finds nothing', async () => {
  const { skus } = goods(world())
  const planned = skus.find((sku) => sku.productId === 1005)!
  const find = (barCode: string) =>
    ask('market/Price/GetProductInfoByBarcodeSinge', { barCode, stockId: 21, inventoryStatus: [2, 3] })
  expect(await find(planned.barcode)).toMatchObject({
    skuId: planned.skuId,
    retailPrice: 229,
    npPrice: 199,
    npBillNo: expect.stringContaining('JG'),
  })
  expect(await find('4711')).toBeNull()
})

test('goods without a barcode are listed by SKU code for promotions and exchange coupons', async () => {
  const codeless = (productId: number) => {
    const sku = catalogue(world()).skus.find((other) => other.productId === productId)!
    return Object.assign(sku, { barcode: '' })
  }
  const { productId } = promotionOf(world(), 503)!.exchange![0]
  const beside = codeless(productId)
  const { items } = (await ask('retailreport/McNotifyRecordAppservice/QueryExchProduct', { activityId: 503 })) as {
    items: object[]
  }
  expect(items).toContainEqual(expect.objectContaining({ skuId: beside.skuId, skuCode: beside.skuCode }))

  const coupon = members(world())
    .flatMap(({ coupons }) => coupons)
    .find(({ couponTypeid }) => couponTypeid === 3)!
  const { skuId, skuCode } = codeless(coupon.productId!)
  // When goods are tapped, the till requests them once more by their code.
  for (const barcode of ['', skuCode])
    expect(operations.SearchSkuOfExchangeCoupon(world(), { ...coupon, barcode }, {} as never)).toMatchObject({
      data: expect.arrayContaining([expect.objectContaining({ skuId, skuCode })]),
    })
})

test('a guest can order only what is left, and only one till can accept the order', async () => {
  // Only two of these caps are left today.
  const { skuId } = goods(world()).skus.find(({ productName }) => productName === '棒球帽')!
  const wish = (qty: number) => ({ counterId: 111, mobile: '13900000001', lines: [{ skuId, qty }] })
  const { id } = orderFood(world(), wish(1))
  expect(() => orderFood(world(), wish(2))).toThrow('棒球帽已售罄')
  expect(await ask('retail/SdPosOrder/BatchUpdateQrFoodStatus', { posOrderIds: [id] })).toEqual([id])
  expect(await ask('retail/SdPosOrder/UpdateQrFoodStatus', { posOrderId: id, status: 403 })).toBe('该订单已被接单')
})

test('a coded piece that another shop sent comes back into the stock of the shop that sold it', async () => {
  const { skuId, stockId } = goods(world()).uniqueCodes.find(
    (code) => code.inventoryStatus === 2 && [22, 23].includes(code.stockId),
  )!
  const left = () => [21, stockId].map((id) => stock(world()).qty(id, skuId))
  const [here, there] = left()
  const sale = (billCode: string, qty: number, saleTypeId: number, line: object) => ({
    sdPosOrderInputDto: {
      billCode,
      shopID: 11,
      stockID: 21,
      saleTypeId,
      payamount: qty * 100,
      scPayList: [{ payTypeId: 0, amount: qty * 100 }],
      consigneeList: [{ selfStock: stockId }],
      detailList: [{ skuId, seq: 1, deliveryTypeId: 1, sdPosOrderUniqueDto: [], ...line, qty, payamount: qty * 100 }],
    },
  })
  await ask('retail/SdPosOrder/Create', sale('XS1', 1, 52, {}))
  expect(left()).toEqual([here, there - 1])
  const { detailList } = (await ask('retail/SdPosOrder/GetAppQueryOnDutyInfo', { billNo: 'XS1' })) as {
    detailList: object[]
  }
  expect(
    await ask('retail/SdPosOrder/Create', sale('XS2', -1, 5, { ...detailList[0], sourceBillNo: 'XS1', sourceSeq: 1 })),
  ).toMatchObject({ billCode: 'XS2' })
  expect(left()).toEqual([here + 1, there - 1])
})

test("a payment that was used for a gift card can't be used again", async () => {
  const { number } = charge(world(), '280000000000000001', 10_000, 'ALIPAY', true) as Trade
  const sell = (giftCardCode: string) =>
    ask('crm/CrmGiftCardSalesOrderManagement/Create', {
      shopId: 11,
      counterId: 111,
      cashierId: 9,
      posShiftId: 1,
      amount: 100,
      giftCards: [{ giftCardCode, giftCardName: '心意卡', denomination: 100, actualPrice: 100, saleOrderId: 1 }],
      payments: [{ payTypeId: 2, paymentId: 904, payAmount: 100, outTradeNo: number }],
    })
  expect(await sell('XY000001')).toBe(true)
  expect(await sell('XY000002')).toContain('已被使用')
  expect(await ask('retail/SdPosOrder/GetPayOutBill', { outTradeNo: number })).toBe('礼品卡销售')
})

test('wrong amounts are refused, which nobody would find in the books later', async () => {
  const [member] = members(world())
  const { data } = cardOperations.OccupyDeposit(world(), { cardCode: member.cardCode, occupyDeposit: 500 })
  const { respondCode: storedValueRespondCode } = data as Fields
  const fromAccount = { payTypeId: 4, paymentName: '会员储值', amount: 129, storedValueRespondCode }
  expect(await ask('retail/SdPosOrder/Create', order('XS1', 1, 1, { scPayList: [fromAccount] }))).toBe(
    '会员储值 占用了 500，与订单的付款 129 不符',
  )

  const { skuId } = goods(world()).skus[1]
  const line = { skuId, outQty: 2, payPrice: 1, payamount: 999_999 }
  expect(
    await ask('invenhub/InvOtherOutManagement/Create', { outOuId: 3, outStockId: 21, dtlCreateDtoList: [line] }),
  ).toBe('明细金额 999999 与单价 1、数量 2 不符')

  const topUp = { memberId: member.id, rechargeAmount: 1000, rechargeTypes: [{ payTypeId: 0, payAmount: 1000 }] }
  const presentForActivityRecharge = { ...activitiesFor(1000)[0], persentAmount: 9000 }
  expect(await ask('crm/MemberRechargeManagement/Recharge', { ...topUp, presentForActivityRecharge })).toBe(
    '赠送与充值活动不符',
  )
  const free = { tacticId: 101, qty: 1, integral: 300, amount: 0 }
  expect(
    await ask('crm/CrmCouponSend/IntegralExchtacticCouponCheck', { memberId: member.id, coupons: [free] }),
  ).toContain('积分或金额与兑换活动不符')

  const code = { auth_Code: payCodes[0].code, payAmount: 12_900 }
  const paid = (terminalCode: string) => ask('pay/Alipay/Submit', { ...code, terminalCode }) as Promise<Fields>
  expect(await paid('T999')).toMatchObject({ error_Msg: '终端号不存在' })
  expect(await ask('basicdata/SdCounter/UpdateCounterTermno', { id: 111, terminalNo: 'T111' })).toBe(
    '终端号不属于这个收银台',
  )
  const { out_Trade_No } = await paid('TN111')
  const scPayList = [{ payTypeId: 2, amount: 129, out_trade_no: out_Trade_No }]
  expect(await ask('retail/SdPosOrder/Create', order('XS1', 1, 1, { scPayList }))).toMatchObject({ billCode: 'XS1' })
  expect(await ask('pay/Alipay/Refund', { out_Trade_No, refund_Amount: 129 })).toMatchObject({
    error_Msg: '退款金额与退货单不符',
  })
  const umsDivideInputDto = { subMerchantInfo: 'SM01', platformRatio: '0.95' }
  expect(await ask('pay/PayManagementGather/PaySubmit', { ...code, umsDivideInputDto })).toMatchObject({
    msg: '分账信息不正确',
  })
})
