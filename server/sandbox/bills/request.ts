import type { Bill, BillKind } from '../engine/kind'
import { refuse } from '../service'
import type { World } from '../world'
import { buyOut, buyOutType } from './buyOut'
import { demoBill } from './demo'
import { billWithCode, checkOpen } from './progress'
import { checkQuantity, checkSides } from './sides'
import { transfersFrom } from './transfer'

/** An allocation request: asks for goods and moves none. Transfers are made from it. */
export const request: BillKind = {
  file: 'request',
  prefix: 'DS',
  pageKey: 'applicationForAllocation',
  name: '调拨申请单',
  billType: 11,
  labelType: 11,
  waitsFor: 'reviewers',
  status: 'status',
  header: {
    outOuId: '',
    outStockId: '',
    inOuId: '',
    inStockId: '',
    billDate: '',
    preOutDate: '',
    manualCode: '',
    remark: '',
    moveModeId: 0,
    moveModeName: '',
    transportModeId: 0,
    transportModeName: '',
    logisticsId: 0,
    logisticsName: '',
    receiverName: '',
    receiverPhone: '',
    adAreaLevel1: '',
    adAreaLevel2: '',
    adAreaLevel3: '',
    completeAddress: '',
  },
  lines: {
    qty: 'qty',
    batch: 'batchNo',
    codes: 'codes',
    fields: { discount: 1, moveReason: '', remark: '' },
    joins: (line, row) => line.batchNo === (row.batchNo ?? ''),
  },
  lists: { create: 'reqDtlCreateDtoList', update: 'reqDtlUpdateDtoList', remove: 'reqDtlDeleteDtoList' },
  whose: (bill) => ({ stockId: [bill.outStockId, bill.inStockId] }),
  check: checkSides,
  checkLines(bill, world) {
    if (bill.sBillTypeid === buyOutType) checkOpen(world, bill, billWithCode(world, buyOut, bill.sBillNo), request)
  },
  isReady(bill, world) {
    checkQuantity(bill.lines, 'qty')
    request.checkLines!(bill, world)
  },
  mayReturn(bill, world) {
    if (transfersFrom(world, bill.billCode).length) refuse('单据已流转，不能反审核')
  },
  demo: demoRequests,
}

/** Of which kind a request's source is, when it is a return of damaged goods. */
const fromDamage = 29

/** Status, from, to, days ago, who. */
const demo: [status: number, from: number, to: number, daysAgo: number, by: string][] = [
  [6, 20, 21, 5, 'manager'],
  [4, 20, 21, 3, 'manager'],
  [5, 20, 22, 3, 'area'],
  [3, 20, 21, 2, 'manager'],
  [4, 20, 22, 2, 'area'],
  [2, 20, 23, 1, 'area'],
  [1, 20, 21, 1, 'manager'],
  [4, 21, 25, 1, 'manager'],
  [0, 20, 21, 0, 'manager'],
  [0, 20, 23, 0, 'office'],
  [4, 21, 22, 3, 'area'],
  [4, 22, 21, 3, 'area'],
]

function demoRequests(world: World): Bill[] {
  return demo.map(([status, outStockId, inStockId, daysAgo, by], index) => {
    const bill = demoBill(world, request, {
      daysAgo,
      by,
      header: {
        status,
        outOuId: world.group.ouId,
        inOuId: world.group.ouId,
        outStockId,
        inStockId,
        remark: index % 2 ? '周末活动要货' : '',
      },
      // What goes to the warehouse for damaged goods has been registered as damaged before.
      goods:
        inStockId === 25
          ? [
              [4, 1],
              [5, 1],
            ]
          : [
              [index * 2, 4],
              [index * 2 + 5, 2],
            ],
    })
    return Object.assign(bill, {
      billDate: bill.createdTime,
      preOutDate: bill.createdTime,
      ...(inStockId === 25 && { sBillTypeid: fromDamage }),
    })
  })
}
