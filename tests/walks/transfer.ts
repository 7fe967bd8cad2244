import { transferIn, transferOut } from '../../server/sandbox/bills/transfer'
import { needsCodes } from '../../server/sandbox/engine/codes'
import { billsOf } from '../../server/sandbox/engine/bills'
import type { Bill } from '../../server/sandbox/engine/kind'
import { arrivals, stockRules } from '../../server/sandbox/rules/stock'
import { stockPages } from '../../server/sandbox/rules/stockPages'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { phone, terminal } from '../journeys/shop'
import { beginToScan, billSteps, opens, watchBills } from './bills'
import { ifPossible, NotNow } from './hands'
import { Person } from './person'
import { often, type Step, type Walk } from './walk'

const outPage = 'pages/inv/transferOutOfStock/transferOutOfStockDetail'
const inPage = 'pages/inv/transferReceipt/transferReceiptModify'
const requestsPage = 'pages/inv/applicationForAllocation/applicationForAllocationCreat'
const scanPage = 'pages/inv/inboundScanning/transferStockInScan/transferStockInScanDetail'

/** Head office sends, and the shop receives: on a phone, and with a handheld. */
export const transfer: Walk = {
  async begin({ address, world }) {
    const people = await Promise.all([
      Person.arrive(address, 'office', phone),
      Person.arrive(address, 'manager', phone, { name: 'shop' }),
      Person.arrive(address, 'manager', terminal, { name: 'handheld' }),
    ])
    // Head office has warehouse 20, the shop 21. Either sends, and the other one receives.
    const bills = () =>
      billsOf(world, transferOut).filter(
        ({ outStockId, inStockId, outBillStatus, inBillStatus }) =>
          Number(outStockId) + Number(inStockId) === 41 && (outBillStatus < 4 || inBillStatus === 0),
      )
    const { sku } = catalogue(world)
    const codesOf = ({ lines }: Bill) =>
      lines.flatMap((line) => [
        ...(line.outCodes ?? []).map((code: { productUniqueCode: string }) => code.productUniqueCode),
        ...(needsCodes(world, line.skuId) ? [] : [sku(line.skuId).barcode]),
      ])
    /** A person with an open bill usually has its goods, too. */
    const inHand = new Map<Person, Bill>()
    const codes = (who: Person) =>
      (inHand.has(who) && who.dice.chance(0.9) ? [inHand.get(who)!] : bills()).flatMap(codesOf)

    const watch = watchBills(world, [
      { kind: transferOut, page: outPage },
      { kind: transferIn, page: inPage },
    ])
    const takes = (who: Person, bill: Bill) => {
      inHand.set(who, bill)
      watch.takes(who, bill.billCode)
    }
    const steps: Record<string, Step> = {
      ...billSteps(codes),
      'opens a bill': async (who) => {
        const bill = who.dice.pick(bills())
        const sends = Number(bill.outStockId) === (who.name === 'office' ? 20 : 21)
        const scans = who.name === 'handheld' && who.dice.chance(0.5)
        const page = sends ? outPage : scans ? scanPage : inPage
        await opens(`${page}?id=${bill.id}&billCode=${bill.billCode}`)(who)
        takes(who, bill)
      },
      'makes a transfer of a request': async (who) => {
        if (who.name !== 'office') throw new NotNow()
        await opens(requestsPage)(who)
        const before = billsOf(world, transferOut).length
        await who.tap(undefined, '.bill-card')
        await who.tap('流转', '.dialog-mask button')
        const made = billsOf(world, transferOut)[before]
        if (made) takes(who, made)
        // The rest is sent with another bill.
        if (who.dice.chance(0.5)) return
        await who.type(1, '.stepper input')
        await who.tap('保存')
      },
      // The other side waits for exactly the goods that have left.
      'takes it through its review': often(async (who) => {
        if (![inPage, outPage].includes(who.place())) throw new NotNow()
        await ifPossible(who.tap('送审', '.page-foot .btn'))
        await who.tap('审核', '.page-foot .btn')
        await who.tap('确定', '.sheet button')
      }),
      'scans a piece': often(async (who) => {
        if (!(await who.sees('.scan-work-head'))) await who.tap(/^(开始|继续)扫描$/)
        await who.scan(who.dice.pick(codes(who)))
      }),
      // A colleague may save the same pieces before these are handed in.
      'begins to scan': async (who) => {
        if (![inPage, outPage].includes(who.place())) throw new NotNow()
        await beginToScan(who)
        await who.scan(...codes(who).filter(() => who.dice.chance(0.3)))
      },
      submits: async (who) => {
        if (await who.sees('.scan-work-head')) await who.tap('完成')
        await who.tap('扫描完成')
        await who.tap('提交')
      },
      'receives all as it was sent': async (who) => {
        if (who.place() !== inPage) throw new NotNow()
        await who.tap('更多')
        await who.tap('按调出数量收货')
        await who.tap('确定', '.dialog-mask button')
      },
    }
    /** Finds pieces that the app says are already on the bill, although they aren't. */
    const told = async (who: Person) => {
      const [said = ''] = await who.read('.dialog-mask')
      const bill = inHand.get(who)
      if (!bill || !said.includes('没有重复录入')) return []
      const side = who.place() === outPage ? 'outCodes' : 'inCodes'
      const there = bill.lines.flatMap((line) => (line[side] ?? []) as { productUniqueCode: string }[])
      return goods(world)
        .uniqueCodes.filter(({ productUniqueCode: code }) => said.includes(code))
        .filter(({ productUniqueCode: code }) => !there.some(({ productUniqueCode }) => productUniqueCode === code))
        .map(({ productUniqueCode: code }) => `${bill.billCode}: ${code} is said to be on the bill, and isn't`)
    }
    const shown = stockPages(world)
    const moved = stockRules(world, [transferOut])
    return {
      people,
      steps,
      faults: async (who) => [
        ...(await told(who)),
        ...(await watch.faults(who)),
        ...moved(),
        ...shown(),
        ...arrivals(world),
      ],
    }
  },
}
