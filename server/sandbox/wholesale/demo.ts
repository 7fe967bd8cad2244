import { demoBill } from '../bills/demo'
import type { Bill, BillKind } from '../engine/kind'
import type { World } from '../world'
import { customers } from '../world/customers'
import { numberLines, reckon, salePrices, taxRateOf } from './prices'
import { catalogue } from '../world/catalogue'

const days = (count: number) => new Date(Date.now() + count * 86_400_000).toISOString()

/** Status, customer, days ago, and how many pieces of which articles. */
const demo: [status: number, customerId: number, daysAgo: number, goods: [article: number, qty: number][]][] = [
  [4, 501, 3, [[0, 12], [1, 1], [9, 6]]],
  [4, 502, 2, [[3, 10], [4, 10]]],
  [1, 521, 1, [[12, 20]]],
  [0, 501, 0, [[18, 5], [19, 5]]],
]

/** Orders that were there before anybody looked. */
export const demoOrders = (world: World, order: BillKind) =>
  demo.map(([status, customerId, daysAgo, goods]): Bill => {
    const customer = customers(world).find(({ id }) => id === customerId)!
    const [bank] = customer.banks
    const { ouId, ouName } = world.group
    const isForeign = bank.settlementCurrencyId === 2
    const bill = demoBill(world, order, {
      daysAgo, goods,
      header: {
        status, customerId, customerName: customer.contactName, saleOuId: ouId, saleOuName: ouName, stockOuId: ouId, stockOuName: ouName, stockId: 20, stockName: '中心仓',
        financeOuId: ouId, financeOuName: ouName, saleTypeId: 1, saleTypeName: '现货批发', priceModeId: 11, currencyId: bank.settlementCurrencyId,
        currencyName: isForeign ? '美元' : '人民币', exrateValue: isForeign ? 7.1 : 1, amountComputationModeId: bank.amountComputationMode,
        taxComputationModeId: customer.taxMode, deliveryDate: days(7), remark: '',
        consignee: { consignee: customer.contactPerson, consigneePhone: customer.phone, completeAddress: customer.completeAddress },
      },
    })
    bill.billDate = bill.createdTime
    numberLines(bill)
    for (const line of bill.lines) {
      const price = salePrices(world, line.skuId, bill.currencyId).wholePrice
      const taxRate = taxRateOf(world, customerId, catalogue(world).sku(line.skuId).productId)
      const orgSettlementPrice = Number((price / (1 + taxRate / 100)).toFixed(2))
      Object.assign(line, { taxRate, deliveryDate: bill.deliveryDate, orgTaxPrice: price, orgTaxSettlementPrice: price, orgSettlementPrice })
      reckon(world, bill, line, order, line.qty)
    }
    return bill
  })
