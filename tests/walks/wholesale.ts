import { demoBill } from '../../server/sandbox/bills/demo'
import { arrival, purchaseOrder, stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { billsOf } from '../../server/sandbox/engine/bills'
import { parameters } from '../../server/sandbox/engine/parameters'
import { stock } from '../../server/sandbox/engine/stock'
import { stockRules } from '../../server/sandbox/rules/stock'
import { wholesaleRules } from '../../server/sandbox/rules/wholesale'
import { openPieces } from '../../server/sandbox/scanJobs/sales'
import { change, inbound, order, outbound, saleReturn, shipment } from '../../server/sandbox/wholesale/kinds'
import type { Bill } from '../../server/sandbox/engine/kind'
import { recalculateForQty } from '../../server/sandbox/wholesale/prices'
import { heldByOrders } from '../../server/sandbox/wholesale/shortages'
import type { World } from '../../server/sandbox/world'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { suppliers } from '../../server/sandbox/world/suppliers'
import { phone } from '../journeys/shop'
import { billSteps, chooses, opens, watchBills, watchOrders } from './bills'
import { ifPossible, NotNow } from './hands'
import { Person } from './person'
import { saleOfTwoOrders } from './twoOrders'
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
const changed = { kind: change, page: `${sale}/salesChangeOrder/salesChangeOrderDetail` }
const purchased = [
  { kind: purchaseOrder, page: `${bought}/purchaseOrder/purchaseOrderDetail/purchaseOrderDetail` },
  { kind: arrival, page: `${bought}/purchaseDelivery/purchaseDeliveryDetail/purchaseDeliveryDetail` },
  { kind: stockIn, page: `${bought}/purchaseStockIn/purchaseStockInDetail/purchaseStockInDetail` },
]

/** Which bill is made from which, from an order to its return. */
const way = [
  [change, order],
  [shipment, order],
  [outbound, shipment],
  [saleReturn, order],
  [inbound, saleReturn],
] as const

/** Into how many parts a metre is cut, where the chain sells such goods. */
const partsOf = (world: World) => (Number(parameters(world).Sys0001) ? 2 : 1)

/** A draft of a change to an order of which nothing has been shipped yet. */
function changeOf(world: World) {
  const source = billsOf(world, order).find(
    ({ status, billCode }) => status === 4 && !billsOf(world, shipment).some(({ sbillNo }) => sbillNo === billCode),
  )!
  const part = 1 / partsOf(world)
  for (const line of source.lines)
    if (!catalogue(world).sku(line.skuId).uniqueMgt) recalculateForQty(world, source, line, order, line.qty + 1 - part)
  const { customerId, stockId, ouId } = source
  const lines = source.lines.map(({ id, skuId, qty }, at) => ({
    skuId,
    soDtlId: id,
    sBillCode: source.billCode,
    qty,
    surplusQty: qty,
    cancelQty: at ? 0 : part,
    changeFieldValue: at ? 0 : part,
  }))
  const header = { status: 0, customerId, stockId, ouId, changeFieldId: 1, changeFieldName: '数量' }
  billsOf(world, change).push(demoBill(world, change, { daysAgo: 0, header, goods: [], lines }))
  return source
}

/** What an order still needs on its way from a change over its shipment to its return: the first bill that isn't in effect. */
function nextOf(world: World, source: Bill) {
  const made = new Map([[order, source]])
  for (const [kind, from] of way) {
    const { billCode } = made.get(from)!
    const isMadeOfIt = (bill: Bill) =>
      bill.status < 5 && bill.lines.some((line) => [line.sbillNo, line.sBillCode].includes(billCode))
    const bill = billsOf(world, kind).find(isMadeOfIt)
    if (bill?.status !== 4) return bill ? { kind, bill } : { kind: from, bill: made.get(from)! }
    made.set(kind, bill)
  }
  return undefined
}

/** Fills in what a new bill still asks for. */
async function choose(who: Person, choices: Record<string, string | RegExp>) {
  for (const [field, choice] of Object.entries(choices))
    if (await ifPossible(who.tap(new RegExp(`^${field}.*请选择`), '.cell'))) await who.tap(choice)
}

/** A wholesale customer orders and sends back, a clerk delivers, and the buyer fills the warehouse. */
export const wholesale: Walk = {
  async begin({ address, world }) {
    const people = await Promise.all([
      Person.arrive(address, 'office', phone, { name: 'clerk' }),
      Person.arrive(address, 'customer', phone),
      Person.arrive(address, 'office', phone, { name: 'buyer' }),
    ])
    // A delivery: nobody has to wait for goods. Where orders hold theirs, new ones compete for the last piece.
    const plain = catalogue(world).skus.filter((sku) => !sku.uniqueMgt && !sku.lotMgt)
    const held = Number(parameters(world).Sale0002) ? heldByOrders(world, 20) : undefined
    const more = (skuId: number) => (held ? (held.get(skuId) ?? 0) + 1 - stock(world).qty(20, skuId) : 1000)
    const moves = plain.map(({ skuId }) => ({ stockId: 20, skuId, batchNo: '', qty: more(skuId), codes: [] }))
    stock(world).apply(moves, { by: { billCode: 'delivery', kind: 'purchaseReceipt' }, mayBeShort: true })

    const parts = partsOf(world)
    const followed = changeOf(world)
    // Not every chain buys at the retail price any more.
    suppliers(world).find(({ contactName }) => contactName === '华美制衣')!.priceMode = 12
    const steps: Record<string, Step> = {
      ...billSteps(() => plain.slice(0, 5).map(({ barcode }) => barcode)),
      'passes it on': often((who) => who.tap(/^流转/)),
      'types a quantity': (who) => who.type(who.dice.number(0, 9 * parts) / parts, '.stepper input'),
      'answers a shortage': often(async (who) => {
        await who.tap(/^(自动调整差异|继续(保存|送审|审核))$/)
        // The page has named the missing goods, and leaves them out.
        who.handedIn = 0
      }),
      'changes a price': seldom(async (who) => {
        await who.tap('修改')
        await who.type(who.dice.pick(['0.9', '0.1', '1', '88']), '.sheet input')
        await who.tap('保存', '.sheet button')
      }),
    }
    // This way an order also reaches its end.
    steps['brings it to the next bill'] = often(async (who) => {
      if (!(await who.sees('.bill-head'))) throw new NotNow()
      for (const next of ['保存', '送审', '审核', /^流转/]) await ifPossible(who.tap(next, '.page-foot .btn'))
      if (!who.done.length) throw new NotNow()
    })
    steps['leads an order to its return'] = often(async (who) => {
      const next = nextOf(world, followed)
      if (who.name !== 'clerk' || !next) throw new NotNow()
      const { page } = [...sold, changed].find(({ kind }) => kind === next.kind)!
      await ifPossible(opens(`${page}?id=${next.bill.id}`)(who))
      await ifPossible(steps['brings it to the next bill'](who))
      // Nothing is left to ship.
      if (!who.done.length && next.bill !== followed) throw new NotNow()
      if (next.bill !== followed || nextOf(world, followed)?.bill !== followed) return
      await who.tap('更多')
      await who.tap('流转退货单')
    })
    // Where a second clerk counts again, the goods leave after that count.
    const isReviewed = parameters(world).Sale0025 === '1'
    const mayBeCounted = (isReview: boolean) => (bill: Bill) =>
      bill.status === 4 &&
      (isReviewed && !!bill.picked?.length) === isReview &&
      openPieces(world, bill, outbound).some(({ qty }) => qty >= 1)
    steps['counts a shipment'] = async (who) => {
      const isReview = who.dice.chance(0.5)
      const waiting = billsOf(world, shipment).filter(mayBeCounted(isReview))
      if (who.name !== 'clerk' || !waiting.length) throw new NotNow()
      const { id, billCode, stockId, stockName, saleOuId, lines } = who.dice.pick(waiting)
      const job = `salesOutbound${isReview ? 'Review' : ''}Scan`
      const query = `id=${id}&billNo=${billCode}&stockId=${stockId}&stockName=${stockName}&saleOuId=${saleOuId}`
      await ifPossible(opens(`pages/inv/outboundScanning/${job}/${job}Detail?${query}`)(who))
      await who.tap(/^(开始|继续)扫描$/, '.page-foot .btn')
      await ifPossible(who.tap('开始扫描', '.dialog-mask button'))
      const codes = lines.flatMap(({ skuId }) => plain.find((sku) => sku.skuId === skuId)?.barcode ?? [])
      await who.scan(...codes.filter(() => who.dice.chance(0.9)))
      // The scanned goods go into a bill of their own.
      who.scanned.length = 0
      for (const next of ['完成', '扫描完成', '提交']) await who.tap(next)
    }
    steps['begins an order'] = async (who) => {
      if (who.name !== 'clerk') throw new NotNow()
      await opens(`${sale}/salesOrderDocuments/salesOrderDocumentsList`)(who)
      await who.tap('新增')
      await who.tap(/^客户/, '.cell')
      await who.tap(/^Pacific Trading/)
      await ifPossible(who.tap('今天'))
      await choose(who, { 销售类型: '现货批发', 仓库: /^中心仓/ })
      await steps['scans into the bill'](who)
      await ifPossible(steps['answers a shortage'](who))
    }
    steps['begins a purchase'] = async (who) => {
      if (who.name !== 'buyer') throw new NotNow()
      await opens(`${bought}/purchaseOrder/purchaseOrderList`)(who)
      await who.tap('新增')
      await who.tap(/^供应商/, '.cell')
      await who.tap(/^(华美制衣|远山织造)/)
      await choose(who, { 仓库名称: /^中心仓/, 取价方式: '采购价', 部门: /^商品部/, 结算类型: '现金' })
      await steps['scans into the bill'](who)
    }
    steps['begins a change'] = async (who) => {
      if (who.name !== 'clerk') throw new NotNow()
      await opens(`${sale}/salesChangeOrder/salesChangeOrderList`)(who)
      await who.tap('新增')
      await who.tap(/^客户/, '.cell')
      await who.tap(/KH\d+$/)
      await choose(who, { 责任归属: '客户', 变更字段: '取消数量' })
      await who.tap('添加订单商品')
    }
    steps['chooses goods of orders'] = often(async (who) => {
      await who.tap(undefined, '[data-route*=selectSource] .source-line input')
      await who.tap(/^确定/, '[data-route*=selectSource] .page-foot button')
    })
    for (const { kind, page } of [...sold, changed, ...purchased])
      steps[`opens a ${kind.pageKey}`] = seldom(async (who) => {
        if ((who.name === 'buyer') !== page.startsWith(bought)) throw new NotNow()
        const bill = who.dice.pick(billsOf(world, kind).slice(-4))
        if (!bill) throw new NotNow()
        await opens(`${page}?id=${bill.id}`)(who)
      })

    const both = saleOfTwoOrders(world)
    steps['looks at the batches'] = chooses(false)
    steps['chooses a batch'] = chooses(true)
    steps['opens the goods of two orders'] = often(async (who) => {
      // What is delivered keeps its batches.
      if (who.name !== 'clerk' || both.status >= 4) throw new NotNow()
      const address = `${sold.find(({ kind }) => kind === outbound)!.page}?id=${both.id}`
      // The person sees the bill a step before choosing its batches.
      if (who.page.url().includes(address)) await chooses(who.dice.chance(0.5))(who)
      else await opens(address)(who)
    })

    const watch = watchBills(world, [...sold, changed, ...purchased])
    const moved = stockRules(world, [outbound, inbound])
    const money = wholesaleRules(world)
    const ofOrders = watchOrders(world, [outbound])
    return {
      people,
      steps,
      faults: async (who) => [...(await watch.faults(who)), ...moved(), ...money(), ...(await ofOrders(who))],
    }
  },
}
