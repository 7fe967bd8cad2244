import { money, total } from '../engine/views'
import type { Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { applicationName, applications } from './returnApplications'
import { postageOf } from './cloudStock'
import { pictureOf } from '../world/goodsPictures'
import type { Order } from './orders'
import { normalSale, saleTypeNames } from './saleTypes'
import { counters, currencies, moneyOf } from './tills'

const shopName = (world: World, { shopID }: Order) => world.shops.find(({ id }) => id === shopID)?.shopName ?? ''
const saleTypeName = ({ saleTypeId }: Order) => saleTypeNames[Number(saleTypeId)] ?? saleTypeNames[normalSale]

/** An order as lists show it. */
export function orderRow(world: World, order: Order) {
  const { detailList, scPayList, ...header } = order
  const application = applications(world).get(order.id)
  return {
    ...header,
    saleTypeName: saleTypeName(order),
    shopName: shopName(world, order),
    memberCode: order.mbCardCode ?? '',
    qty: total(detailList, 'qty'),
    payamount: Number(order.payamount),
    actualPayamount: moneyOf(scPayList),
    posTage: postageOf(order),
    returnStatusName: application ? applicationName(application) : '',
    returnCreatedBy: application?.createdBy ?? '',
    returnCreatedTime: application?.createdTime ?? '',
  }
}

/** A sold line as lists show it. */
export function goodsRow(world: World, order: Order, line: Fields) {
  const sku = catalogue(world).sku(line.skuId ?? line.skuID)
  return {
    id: order.id * 1000 + Number(line.seq ?? 0),
    billCode: order.billCode,
    billDate: order.billDate,
    saleTypeName: saleTypeName(order),
    productCode: sku.productCode,
    productName: sku.productName,
    specValue: sku.specName,
    qty: Number(line.qty),
    payamount: Number(line.payamount),
    productImage: pictureOf(sku.productId),
  }
}

/** The payments as the receipt lists them: cash before the change is taken off, and for an exchange only the difference. */
function receiptPayments(payments: Fields[]) {
  const mergedPayments: Fields[] = []
  for (const line of payments) {
    const matchingPayment =
      line.ofReturn && mergedPayments.find((other) => other.ofReturn && other.sourceSeq === line.sourceSeq)
    if (matchingPayment) {
      matchingPayment.amount = money(matchingPayment.amount + Number(line.amount))
      matchingPayment.payNum = money(matchingPayment.payNum + Number(line.payNum))
    } else mergedPayments.push({ ...line, amount: total([line], 'amount') + total([line], 'changeBaseCurrency') })
  }
  return mergedPayments.filter(({ ofReturn, amount }) => !ofReturn || amount)
}

/** The fields of a printed receipt. */
export function printValue(world: World, order: Order) {
  const counter = counters(world).find((one) => one.id === Number(order.counterID))
  const text = (value: unknown) => Number(value ?? 0).toFixed(2)
  const retailAmount = order.detailList.reduce(
    (sum, { retailPrice, qty }) => sum + Number(retailPrice) * Number(qty),
    0,
  )
  return {
    ...order,
    counterName: counter?.counterName ?? '',
    shopName: world.shops.find((shop) => shop.id === order.shopID)?.shopName ?? '',
    printTime: new Date().toISOString(),
    dischargeIntegral: Number((order.extList as Fields | undefined)?.dischargeIntegral ?? 0),
    dischargeIntegralAmount: text(
      total(
        order.scPayList.filter(({ payTypeId }) => Number(payTypeId) === 6),
        'amount',
      ),
    ),
    retailAmount: text(retailAmount),
    preferentialAmount: text(retailAmount - Number(order.payamount)),
    memberMobile: order.memberMobile ?? '',
    detailList: order.detailList.map(({ seq: _seq, ...line }) => {
      const sku = catalogue(world).sku(line.skuId ?? line.skuID)
      return {
        ...line,
        skuName: sku.skuName,
        productName: sku.productName,
        specValueName: sku.specName,
        retailPrice: text(line.retailPrice),
        payPrice: text(line.payPrice),
        payamount: text(line.payamount),
      }
    }),
    changeAmount: text(total(order.scPayList, 'changeBaseCurrency')),
    payamount: text(order.payamount),
    actualPayamount: text(moneyOf(order.scPayList)),
    // Points and foreign money are shown in their own unit, followed by their value.
    payList: receiptPayments(order.scPayList).map((line) => ({
      ...line,
      amount: text(line.amount),
      payNum: text(line.payNum),
      currencyRate: Number(line.payRate) || 1,
      ...(line.payTypeId === 6
        ? { symbol: '', orgAmount: Number(line.payNum) }
        : {
            symbol: currencies.find(({ id }) => id === line.currencyId)?.symbol ?? '',
            orgAmount: text(line.payNum),
          }),
    })),
  }
}
