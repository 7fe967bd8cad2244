import { otherIn, otherInReq, otherOut, otherOutReq } from '../../server/sandbox/bills/otherGoods'
import { arrival, purchaseOrder, returnOrder, returnOut, stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { needsCodes } from '../../server/sandbox/engine/codes'
import { billsOf } from '../../server/sandbox/engine/bills'
import { mayBeShort } from '../../server/sandbox/engine/parameters'
import { stock } from '../../server/sandbox/engine/stock'
import { purchaseRules } from '../../server/sandbox/rules/purchase'
import { stockRules } from '../../server/sandbox/rules/stock'
import { stockPages } from '../../server/sandbox/rules/stockPages'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { phone } from '../journeys/shop'
import { billSteps, chooses, opens, watchBills, watchOrders } from './bills'
import { NotNow } from './hands'
import { Person } from './person'
import { purchasesOfTwoOrders } from './twoOrders'
import { often, seldom, type Step, type Walk } from './walk'

const bought = 'pages/supplyChain'
const shop = 'pages/inv'
const sides = [
  { kind: purchaseOrder, page: `${bought}/purchaseOrder/purchaseOrderDetail/purchaseOrderDetail` },
  { kind: arrival, page: `${bought}/purchaseDelivery/purchaseDeliveryDetail/purchaseDeliveryDetail` },
  { kind: stockIn, page: `${bought}/purchaseStockIn/purchaseStockInDetail/purchaseStockInDetail` },
  { kind: returnOrder, page: `${bought}/purchaseReturn/purchaseReturnDetail/purchaseReturnDetail` },
  { kind: returnOut, page: `${bought}/purchaseStockOut/purchaseStockOutDetail/purchaseStockOutDetail` },
  { kind: otherOutReq, page: `${shop}/otherOutOfStockApply/otherOutOfStockApplyDetail` },
  { kind: otherOut, page: `${shop}/otherOuthousingReceipts/otherOuthousingReceiptsDetail` },
  { kind: otherInReq, page: `${shop}/otherApplication/otherApplicationDetail` },
  { kind: otherIn, page: `${shop}/otherWarehousingReceipts/otherWarehousingReceiptsDetail` },
]

/** Two at the head office and one in a shop buy goods, send some back, and record other goods that come in or leave. */
export const stockroom: Walk = {
  async begin({ address, world }) {
    const people = await Promise.all([
      Person.arrive(address, 'office', phone, { name: 'buyer' }),
      Person.arrive(address, 'office', phone, { name: 'clerk' }),
      Person.arrive(address, 'manager', phone),
    ])
    const plain = catalogue(world).skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt)
    // Adds stock, unless the chain lets goods leave that aren't there.
    for (const stockId of mayBeShort(world) ? [] : [20, 21]) {
      const moves = plain.map(({ skuId }) => ({ stockId, skuId, batchNo: '', qty: 100, codes: [] }))
      stock(world).apply(moves, { by: { billCode: 'delivery', kind: 'purchaseReceipt' } })
    }
    // Coats have codes of their own, and sprays have an expiry date.
    const pieces = goods(world).uniqueCodes.slice(0, 4)
    const codes = [
      ...plain.slice(0, 5).map(({ barcode }) => barcode),
      catalogue(world).skus.find((sku) => sku.lotMgt)!.barcode,
      ...pieces.map(({ productUniqueCode }) => productUniqueCode),
      ...(needsCodes(world, pieces[0].skuId) ? [] : [catalogue(world).sku(pieces[0].skuId).barcode]),
    ]

    const common = billSteps(() => codes)
    const steps: Record<string, Step> = {
      ...common,
      'does something else with it': seldom(common['does something else with it']),
      'passes it on': (who) => who.tap(/^流转/),
      'takes the quantities of the source': often((who) => who.tap('取来源数量')),
      'chooses a batch': often(chooses(true)),
      'looks at the batches': chooses(false),
      'opens a bill': seldom(async (who) => {
        const { kind, page } = who.dice.pick(sides.filter((side) => billsOf(world, side.kind).length))
        const bill = who.dice.pick(billsOf(world, kind).slice(-3))
        await opens(`${page}?id=${bill.id}`)(who)
      }),
    }

    for (const { kind, bill } of purchasesOfTwoOrders(world)) {
      const { page } = sides.find((side) => side.kind === kind)!
      steps[`opens the ${kind.pageKey} of two orders`] = async (who) => {
        if (who.name !== 'buyer') throw new NotNow()
        await opens(`${page}?id=${bill.id}`)(who)
      }
    }

    const watch = watchBills(world, sides)
    const shown = stockPages(world)
    const moved = stockRules(world, [stockIn, returnOut, otherOut, otherIn])
    const passedOn = purchaseRules(world)
    const ofOrders = watchOrders(world, [stockIn, returnOut])
    return {
      people,
      steps,
      faults: async (who) => [
        ...(await watch.faults(who)),
        ...moved(),
        ...shown(),
        ...passedOn(),
        ...(await ofOrders(who)),
      ],
    }
  },
}
