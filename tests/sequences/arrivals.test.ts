import { transferIn } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import type { Code } from '../../server/sandbox/engine/kind'
import { stock } from '../../server/sandbox/engine/stock'
import { Disk } from '#test/localDatabase'
import { ifPossible } from '../walks/hands'
import { Clerk } from './clerk'
import { sameInAnyOrder, type Job, type Step } from './pairs'
import { answers, inWords, labelOf, openDisk, times } from './stockClerk'

const shop = { stockId: 21, stockName: '人民路店仓' }
const receiptPage = 'pages/inv/transferReceipt/transferReceiptModify'
const jobPage = 'pages/inv/inboundScanning/transferStockInScan/transferStockInScanDetail'

/** The transfer that is on its way to the shop: plain goods, two with codes of their own, and two batches. */
const underway = ({ world }: Clerk) =>
  billsOf(world, transferIn).find(
    ({ inStockId, inBillStatus, lines }) =>
      inStockId === shop.stockId && inBillStatus === 0 && lines.some(({ outCodes }) => outCodes?.length),
  )!

const opens = (page: string) => async (who: Clerk) => {
  const { id, billCode } = underway(who)
  await who.goTo(`${page}?id=${id}&billCode=${billCode}`)
}

/** Counts the pieces of one of the transfer's lines, on the scan page of its receipt or of the handheld. */
const counts = (line: number): Step => {
  const codes = (who: Clerk) => {
    const { skuId, batchNo, outQty, outCodes } = underway(who).lines[line]
    return outCodes.length
      ? (outCodes as Code[]).map(({ productUniqueCode }) => productUniqueCode)
      : times(outQty, labelOf(who, skuId, batchNo))
  }
  const scans = (parts: number) => async (who: Clerk) => {
    const all = codes(who)
    for (let part = 0; part < parts; part++) {
      await who.tap(/^(扫描|开始扫描|继续扫描)$/)
      await answers(who)
      await who.scan(...all.filter((_, at) => at % parts === part))
      await who.tap(/^(确定（.*|完成)$/)
    }
  }
  return { needs: ['receives'], ways: { scanned: scans(1), 'in two parts': scans(2) } }
}

const job: Job = {
  begin(chain) {
    let disk = new Disk()
    return Clerk.begin({
      route: receiptPage,
      chain,
      // Handhelds book at once. Booking on the receipt needs the right to audit, which not every shop has.
      account: 'office',
      storage: { CurrentShop: shop },
      forget: () => openDisk((disk = disk.afterCrash())),
    })
  },
  wishes: [
    { receives: { ways: { 'on its receipt': opens(receiptPage), 'with the handheld': opens(jobPage) } } },
    { shirts: counts(0) },
    { rings: counts(1) },
    { 'creams of one batch': counts(2) },
    { 'creams of another': counts(3) },
  ],
  sure: ['shirts', 'rings', 'creams of one batch', 'creams of another'],
  detours: {
    'loads the page anew': (who) => who.reload(),
    saves: (who) => who.tap('保存'),
  },
  async goOn(who) {
    await answers(who)
    while (![receiptPage, jobPage].includes(who.place()) && (await ifPossible(who.tap('返回')))) await answers(who)
  },
  async result(who) {
    const bill = underway(who)
    for (const next of ['保存', '送审', '审核', '确定', '扫描完成', '提交']) await ifPossible(who.tap(next))
    await answers(who)
    const pieces = bill.lines.map(({ skuId }) => [`stock of ${skuId}`, stock(who.world).qty(shop.stockId, skuId)])
    return { ...inWords(who, transferIn, bill), ...Object.fromEntries(pieces) }
  },
}

sameInAnyOrder(job, [1, 5, 7, 8])
