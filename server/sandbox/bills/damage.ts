import type { Bill, BillKind } from '../engine/kind'
import { ownBills } from '../engine/ownership'
import { goodsOf } from '../engine/views'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import { stocks } from '../world/stocks'
import { demoBill } from './demo'

/** A request to return damaged goods: one line for each piece, with its reason and photos. */
export const damage: BillKind = {
  file: 'damage',
  prefix: 'CF',
  pageKey: 'disabilityReturnApplication',
  status: 'status',
  header: { ouId: '', stockId: '', remark: '' },
  lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: { reason: '', remark: '' } },
  lists: { create: 'dtlCreateDtoList', update: 'dtlUpdateDtoList', remove: 'dtlDeleteDtoList' },
  whose: ({ stockId }) => ({ stockId }),
  check(bill, world) {
    if (!Number(bill.ouId)) refuse('请选择业务组织!')
    if (!stocks(world).some((stock) => stock.id === Number(bill.stockId))) refuse('请选择仓库名称!')
  },
  mayReturn(bill) {
    if (bill.transferCode) refuse(`单据已流转为${bill.transferCode}，不能反审核`)
  },
  demo: demoDamages,
}

const demo: [status: number, stockId: number, daysAgo: number, by: string][] = [
  [5, 22, 5, 'area'],
  [4, 21, 3, 'manager'],
  [4, 22, 2, 'area'],
  [3, 21, 2, 'manager'],
  [1, 21, 1, 'manager'],
  [0, 21, 0, 'manager'],
]

function demoDamages(world: World): Bill[] {
  return demo.map(([status, stockId, daysAgo, userCode], index) => {
    const bill = demoBill(world, damage, {
      daysAgo,
      userCode,
      header: { status, stockId },
      goods: [
        [index * 4, 1],
        [index * 4 + 1, 1],
      ],
    })
    bill.lines.forEach((line, at) => Object.assign(line, { reason: at ? '污渍' : '破损', picturePaths: [] }))
    return bill
  })
}

/** The damages that were recorded for the SKU of a request's line. */
export function damagesOf(asked: Pick<Request, 'input' | 'user' | 'world'>) {
  const { input, world } = asked
  const bills = ownBills(asked, damage).filter((bill) => bill.status === 4)
  return bills.flatMap((bill) =>
    bill.lines
      .filter((line) => line.skuId === Number(input.skuId))
      .map((line) => ({
        defectReqBillCode: bill.billCode,
        barCode: goodsOf(world, line).barcode,
        reason: line.reason,
        picturePaths: line.picturePaths ?? [],
      })),
  )
}
