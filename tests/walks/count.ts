import { stockcount } from '../../server/sandbox/bills/stockcount'
import { billsOf, newBill } from '../../server/sandbox/engine/bills'
import { hasBatches } from '../../server/sandbox/engine/codes'
import type { Bill } from '../../server/sandbox/engine/kind'
import { mayBeShort } from '../../server/sandbox/engine/parameters'
import { countRules, misses } from '../../server/sandbox/rules/count'
import { pieceDifferences, type Pieces } from '../../server/sandbox/rules/overwrites'
import { stock } from '../../server/sandbox/engine/stock'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods as goodsOf } from '../../server/sandbox/world/goods'
import { phone } from '../journeys/shop'
import { billSteps, opens, readBill } from './bills'
import { ifPossible, NotNow } from './hands'
import { Person } from './person'
import { often, seldom, type Step, type Walk } from './walk'

/** Two devices count one order, and the office audits it. */
export const count: Walk = {
  async begin({ address, world }) {
    const plain = catalogue(world).skus.filter(
      (sku) => sku.status && !sku.uniqueMgt && !sku.lotMgt && stock(world).qty(21, sku.skuId) > 2,
    )
    const goods = plain.slice(0, 4)
    // More of these goods were sold than there were in stock.
    if (mayBeShort(world)) {
      const moves = goods.slice(0, 2).map(({ skuId }) => ({ stockId: 21, skuId, batchNo: '', qty: -10, codes: [] }))
      stock(world).apply(moves, { mayBeShort: true, by: { billCode: 'sales', kind: 'till' } })
    }
    // Cream comes in batches, and each coat has a code of its own: nobody counts a colleague's.
    const { batches, uniqueCodes } = goodsOf(world)
    const inShop = batches.filter(({ stockId, skuId }) => stockId === 21 && hasBatches(world, skuId)).slice(0, 2)
    const coats = uniqueCodes.filter(({ stockId, inventoryStatus }) => stockId === 21 && inventoryStatus === 2)
    const codes = (who: Person) => [
      ...goods.map(({ barcode }) => barcode),
      ...inShop.map(({ skuId, batchNo }) => catalogue(world).sku(skuId).barcode + batchNo),
      ...coats
        .slice(0, 4)
        .filter((_, at) => at % 2 === people.indexOf(who))
        .map(({ productUniqueCode }) => productUniqueCode),
    ]
    const order = billsOf(world, stockcount).findLast((bill) => bill.firstCheckStatus === 0)!
    const lines = [
      ...goods.map(({ skuId }) => ({ skuId, batchNo: '' })),
      ...inShop.map(({ skuId, batchNo }) => ({ skuId, batchNo })),
    ].map((line, at) => ({
      id: 1 + at,
      ...line,
      locationCode: '',
      firstQty: 0,
      codes: [],
    }))
    Object.assign(order, { lines, invTime: new Date().toISOString() })
    // Other goods are counted in zones. Their barcode doesn't name their batch.
    const spray = catalogue(world).sku(batches.findLast(({ stockId }) => stockId === 21)!.skuId)
    const manager = world.accounts.find(({ userCode }) => userCode === 'manager')!
    const { stockId, ouId, scopeId, scopeName, firstCounter, firstCountDate } = order
    // Makes this the later count on any machine.
    const invTime = new Date(Date.parse(order.invTime) + 1000).toISOString()
    const zoned = Object.assign(newBill(world, stockcount, manager), {
      ...{ stockId, ouId, scopeId, scopeName, firstCounter, firstCountDate, zoning: true },
      ...{ billDate: new Date().toISOString(), invTime },
    })
    billsOf(world, stockcount).unshift(zoned)
    const people = await Promise.all([
      Person.arrive(address, 'manager', phone, { name: 'first' }),
      Person.arrive(address, 'manager', phone, { name: 'second' }),
      Person.arrive(address, 'office', phone),
    ])
    const pageOf = ({ id, billCode }: Bill, type: 1 | 2) =>
      `pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail?id=${id}&billCode=${billCode}&type=${type}`

    const shown = new Map<Person, Pieces>()
    const replaces = new Map<Person, boolean>()
    // An interrupted submission is finished as it was begun, whatever its sender taps now.
    for (const who of people)
      who.onRequest = (request) => {
        if (request.url().includes('/AppUpdate')) replaces.set(who, request.postDataJSON().overwriteOrAppend === 0)
      }
    const submits =
      (way: '追加' | '覆盖'): Step =>
      async (who) => {
        if (who.name === 'office') throw new NotNow()
        await who.tap('提交')
        await ifPossible(who.tap('仍然提交'))
        await who.tap(new RegExp(`^${way}`))
        // Codes that were answered late have joined the lines since the last step.
        const bill = await readBill(who, world)
        if (bill?.code === order.billCode) shown.set(who, bill.batches)
        await who.tap('确定')
      }
    // Loading the goods anew removes all counts, once somebody has agreed to it.
    const { 'scans into the bill': scans, 'does something else with it': _loads, ...others } = billSteps(codes)
    const steps: Record<string, Step> = {
      ...others,
      counts: often(async (who) => {
        if (who.name === 'office') throw new NotNow()
        await scans(who)
      }),
      'opens the order': opens(pageOf(order, 1)),
      'opens the order with zones': seldom(opens(pageOf(zoned, 2))),
      'counts in a zone': often(async (who) => {
        if (!(await ifPossible(who.tap(/^(扫描|查看)$/, '.zone-scan')))) {
          await who.tap('新建分区')
          await who.type(who.name, '.sheet input')
          await who.tap('确定', '.sheet button')
          await who.tap(/^(扫描|查看)$/, '.zone-scan')
        }
        const { batchNo } = who.dice.pick(batches.filter(({ skuId }) => skuId === spray.skuId))
        await who.scan(spray.barcode + (who.dice.chance(0.5) ? batchNo : ''))
        await who.tap(/^确定（/)
      }),
      'submits on top': often(submits('追加')),
      'submits in place': seldom(submits('覆盖')),
    }

    const stocks = countRules(world, 21)
    let before: Pieces = {}
    const earlier = new Map<Person, Pieces>()
    const loads = new Map<Person, number>()
    return {
      people,
      steps,
      async faults(who) {
        // Two batches of the same goods are two lines, and each keeps the highest number that was added.
        const after = Object.fromEntries(
          order.lines.flatMap(({ skuId, batchNo, firstQty }) =>
            firstQty ? [[`${skuId}/${batchNo ?? ''}`, firstQty]] : [],
          ),
        )
        const faults = stocks()
        if (pieceDifferences(before, after).length) {
          const submission = {
            shown: shown.get(who) ?? {},
            earlier: earlier.get(who) ?? {},
            replaces: !!replaces.get(who),
          }
          // The part sent before an interruption is saved. The rest waits for an answer, or for the next tap if the page was reloaded.
          const isHalf = who.loads !== loads.get(who) || (await who.sees('.dialog-mask'))
          // Goods that were replaced with none are new when they are counted again.
          const known = submission.replaces && !isHalf ? {} : { ...submission.earlier }
          if (!isHalf) faults.push(...misses(before, after, submission))
          for (const [goods, qty] of Object.entries(submission.shown)) {
            const there = after[goods] ?? 0
            const added = (known[goods] ?? 0) + there - (before[goods] ?? 0)
            if (isHalf) known[goods] = submission.replaces ? there : added
            else known[goods] = submission.replaces ? qty : Math.max(qty, known[goods] ?? 0)
          }
          earlier.set(who, known)
        }
        before = after
        loads.set(who, who.loads)
        const bill = await readBill(who, world)
        if (bill?.code === order.billCode && who.name !== 'office') shown.set(who, bill.batches)
        return faults
      },
    }
  },
}
