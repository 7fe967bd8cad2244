import { arrival, purchaseOrder, stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import { stockRules } from '../../server/sandbox/rules/stock'
import { wholesaleRules } from '../../server/sandbox/rules/wholesale'
import { inbound, order, outbound, saleReturn, shipment } from '../../server/sandbox/wholesale/kinds'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { phone } from '../journeys/shop'
import { billSteps, opens, watchBills } from './bills'
import { NotNow, Person } from './person'
import { often, seldom, type Step, type Walk } from './walk'

const sale = 'pages/WholesaleApp'
const bought = 'pages/supplyChain'
const sold = [
  { kind: order, page: `${sale}/salesOrderDocuments/salesOrderDocumentsModify` },
  { kind: shipment, page: `${sale}/soldShipMentOrder/soldShipMentOrderDetails` },
  { kind: outbound, page: `${sale}/salesDeliveryOrder/salesDeliveryOrderModify` },
  { kind: saleReturn, page: `${sale}/salesOrderReturn/salesOrderReturnDetail` },
  { kind: inbound, page: `${sale}/returnSalesInStockOrder/returnSalesInStockOrderDetail` },
]
const purchased = [
  { kind: purchaseOrder, page: `${bought}/purchaseOrder/purchaseOrderDetail/purchaseOrderDetail` },
  { kind: arrival, page: `${bought}/purchaseDelivery/purchaseDeliveryDetail/purchaseDeliveryDetail` },
  { kind: stockIn, page: `${bought}/purchaseStockIn/purchaseStockInDetail/purchaseStockInDetail` },
]

/** A wholesale customer orders and sends back, his clerk delivers, and the buyer fills the warehouse. */
export const wholesale: Walk = {
  async begin({ address, world }) {
    const people = await Promise.all([
      Person.arrive(address, 'office', phone, 'clerk'),
      Person.arrive(address, 'customer', phone),
      Person.arrive(address, 'office', phone, 'buyer'),
    ])
    // A delivery: nobody has to wait for goods.
    const plain = catalogue(world).skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt)
    const moves = plain.map(({ skuId }) => ({ stockId: 20, skuId, batchNo: '', qty: 1000, codes: [] }))
    stock(world).apply(moves, { by: { billCode: 'delivery', kind: 'purchaseReceipt' } })

    const steps: Record<string, Step> = {
      ...billSteps(() => plain.slice(0, 5).map(({ barcode }) => barcode)),
      'passes it on': often((who) => who.tap(/^流转/)),
      'changes a price': seldom(async (who) => {
        await who.tap('修改')
        await who.type(who.dice.pick(['0.9', '0.1', '1', '88']), '.sheet input')
        await who.tap('保存', '.sheet button')
      }),
    }
    for (const { kind, page } of [...sold, ...purchased])
      steps[`opens a ${kind.pageKey}`] = seldom(async (who) => {
        if ((who.name === 'buyer') !== page.startsWith(bought)) throw new NotNow()
        const bill = who.dice.pick(billsOf(world, kind).slice(-4))
        if (!bill) throw new NotNow()
        await opens(`${page}?id=${bill.id}`)(who)
      })

    const watch = watchBills(world, [...sold, ...purchased])
    const moved = stockRules(world, [outbound, inbound])
    const money = wholesaleRules(world)
    return { people, steps, faults: async (who) => [...(await watch.faults(who)), ...moved(), ...money()] }
  },
}
