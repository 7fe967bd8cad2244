import { onlineOrders } from '../../server/sandbox/bills/onlineOrder'
import type { OnlineOrder } from '../../server/sandbox/bills/onlineTypes'
import { pickUpOrders } from '../../server/sandbox/bills/pickUp'
import { total } from '../../server/sandbox/engine/views'
import { parcelRules } from '../../server/sandbox/rules/parcels'
import { stockPages } from '../../server/sandbox/rules/stockPages'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { phone, terminal } from '../journeys/shop'
import { opens } from './bills'
import { ifPossible, NotNow } from './hands'
import { Person } from './person'
import { mostly, often, seldom, type Step, type Walk } from './walk'

const notePage = 'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify'
const checkPage = 'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewCheck'
const packingPage = 'pages/inv/pickUpOrder/pickUpOrder'

/** Two in a shop check the same online orders and send them, and pack what was picked into boxes. */
export const parcels: Walk = {
  async begin({ address, world }) {
    const people = await Promise.all([
      Person.arrive(address, 'manager', phone, { name: 'shop' }),
      Person.arrive(address, 'manager', terminal, { name: 'handheld' }),
    ])
    const waiting = () =>
      onlineOrders(world).filter(
        ({ deliveryStockId, isShipped, dispatchStatus }) =>
          deliveryStockId === 21 && !isShipped && dispatchStatus !== 3,
      )
    const { sku } = catalogue(world)
    const { uniqueCodes, batches } = goods(world)
    const codeOf = (who: Person, skuId: number) => {
      const isHere = (row: { skuId: number; stockId: number }) => row.skuId === skuId && row.stockId === 21
      const pieces = uniqueCodes.filter((code) => isHere(code) && code.inventoryStatus === 2)
      if (pieces.length) return who.dice.pick(pieces).productUniqueCode
      return sku(skuId).barcode + (batches.find(isHere)?.batchNo ?? '')
    }
    const inHand = new Map<Person, OnlineOrder>()
    const orderOf = (who: Person) => {
      const order = inHand.get(who)
      if (!order || ![notePage, checkPage].includes(who.place())) throw new NotNow()
      return order
    }

    const steps: Record<string, Step> = {
      'opens an order': async (who) => {
        const order = who.dice.pick(waiting())
        await opens(`${notePage}?id=${order.id}`)(who)
        inHand.set(who, order)
      },
      'makes it ready': often(async (who) => {
        if (orderOf(who).waybillCode) throw new NotNow()
        await ifPossible(who.tap('接单'))
        await ifPossible(who.tap(/^物流公司/).then(() => who.tap('迅达物流')))
        await who.tap('获取面单')
      }),
      'begins to check': often((who) => who.tap('复核')),
      'checks a piece': async (who) => {
        const { lines } = orderOf(who)
        if (who.place() !== checkPage) throw new NotNow()
        await who.scan(codeOf(who, who.dice.pick(lines).skuId))
      },
      // A colleague may have counted some of them since.
      'checks what is missing': mostly(async (who) => {
        const missing = orderOf(who).lines.flatMap(({ skuId, qty, checkQty }) =>
          Array.from({ length: qty - checkQty }, () => codeOf(who, skuId)),
        )
        if (who.place() !== checkPage || !missing.length || (await who.sees('.dialog-mask'))) throw new NotNow()
        await who.scan(...missing)
      }),
      'ends the check': often(async (who) => {
        const { pickupCode } = orderOf(who)
        await who.tap('复核完成')
        await ifPossible(who.tap('继续', '.dialog-mask button'))
        if (who.dice.chance(0.5)) await ifPossible(who.type(pickupCode, '.sheet input'))
        await who.tap('完成', '.sheet button')
      }),
      'sends it': mostly(async (who) => {
        const { pickupCode, isReviewed } = orderOf(who)
        if (!isReviewed) throw new NotNow()
        if (pickupCode) await ifPossible(who.type(pickupCode, 'input[inputmode=numeric]'))
        await who.tap(/^(发货|提货)$/, '.page-foot .btn')
      }),
      'begins to pack': async (who) => {
        if (who.place() !== packingPage) await opens(packingPage)(who)
        if (await who.sees('.packing-head')) throw new NotNow()
        await who.scan(who.dice.pick(pickUpOrders(world)).billCode)
      },
      'packs some pieces': often(async (who) => {
        if (!(await who.sees('.packing-box'))) throw new NotNow()
        const [head = ''] = await who.read('.packing-head strong')
        // The page shows the number as it was typed.
        const { lines } = pickUpOrders(world).find(({ billCode }) => billCode === head.trim().toUpperCase())!
        await who.scan(...Array.from({ length: who.dice.number(1, 4) }, () => codeOf(who, who.dice.pick(lines).skuId)))
      }),
      'seals the box': async (who) => {
        await who.tap('封箱', '.page-foot .btn')
        await who.tap('封箱', '.dialog-mask button')
      },
      'ends the packing': seldom(async (who) => {
        if (!(await who.sees('.packing-head'))) throw new NotNow()
        await who.tap('更多')
        await who.tap('装箱完成', '.sheet .btn')
        await who.tap('装箱完成', '.dialog-mask button')
      }),
    }

    /** What somebody has put into the open box is in it once it is sealed. */
    const open = new Map<Person, { boxCode: string; pieces: number }>()
    const boxes = () => pickUpOrders(world).flatMap((order) => order.boxes)
    async function lost(who: Person) {
      const [said = ''] = await who.read('.toast, .dialog-mask p')
      const before = open.get(who)
      const box = before && boxes().find(({ boxCode }) => boxCode === before.boxCode)
      const [shown = ''] = await who.read('.packing-box')
      const [, boxCode, pieces] = /^(\S+)\s+装箱中\s+(\d+)/.exec(shown) ?? []
      if (boxCode) open.set(who, { boxCode, pieces: Number(pieces) })
      else open.delete(who)
      if (who.wentOn || !before?.pieces || !/封箱成功|提交任务成功/.test(said)) return []
      const there = box ? total(box.lines, 'pickUpQty') : 0
      return there === before.pieces ? [] : [`${before.boxCode}: ${before.pieces} pieces packed, ${there} in the books`]
    }
    const moved = parcelRules(world)
    const shown = stockPages(world)
    return { people, steps, faults: async (who) => [...(await lost(who)), ...moved(), ...shown()] }
  },
}
