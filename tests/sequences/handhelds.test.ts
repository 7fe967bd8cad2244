import { expect, onTestFinished, test } from 'vitest'
import { otherIn, otherInReq, otherOut, otherOutReq } from '../../server/sandbox/bills/otherGoods'
import { returnOrder, returnOut } from '../../server/sandbox/bills/purchase/kinds'
import { request, transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import type { BillKind } from '../../server/sandbox/engine/kind'
import { stock } from '../../server/sandbox/engine/stock'
import { inbound, saleReturn } from '../../server/sandbox/wholesale/kinds'
import { Clerk } from './clerk'
import { labelOf, openDisk } from './stockClerk'

/** The other kinds of scanning are tested in `arrivals.test.ts` and `tests/journeys/scanJobs.test.ts`. */
test.each<[string, number, BillKind, BillKind, number]>([
  ['outboundScanning/purchaseReturnOutboundScan', 21, returnOrder, returnOut, -1],
  ['inboundScanning/salesReturnInScan', 21, saleReturn, inbound, 1],
  ['outboundScanning/allocationOutboundScan', 20, request, transferOut, -1],
  ['outboundScanning/otherOutboundScan', 21, otherOutReq, otherOut, -1],
  ['inboundScanning/otherInboundScan', 21, otherInReq, otherIn, 1],
])(
  'a piece scanned with a handheld changes the stock at once, by one: %s',
  async (folder, stockId, source, kind, change) => {
    const who = await Clerk.begin({
      route: `pages/inv/${folder}/${folder.split('/')[1]}List`,
      account: 'office',
      chain: '',
      forget: () => openDisk(),
      storage: { SCAN_DEFAULT_WAREHOUSE_ID: stockId, SCAN_DEFAULT_WAREHOUSE_NAME: '本仓' },
    })
    onTestFinished(() => who.end())
    const [billCode] = await who.read('.bill-card strong')
    const [{ skuId, batchNo }] = billsOf(who.world, source).find((bill) => bill.billCode === billCode)!.lines
    const known = billsOf(who.world, kind).length
    const before = stock(who.world).qty(stockId, skuId)
    await who.tap(undefined, '.bill-card')
    await who.tap('开始扫描')
    await who.scan(labelOf(who, skuId, batchNo))
    for (const next of ['完成', '扫描完成', '提交']) await who.tap(next)
    const made = billsOf(who.world, kind).slice(known)
    expect(made.map((bill) => [bill[kind.status], bill.sBillNo ?? bill.sourceBillNo ?? bill.sbillNo])).toEqual([
      [4, billCode],
    ])
    expect(stock(who.world).qty(stockId, skuId)).toBe(before + change)
  },
)
