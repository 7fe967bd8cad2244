import { newBill, next } from '../../engine/bills'
import type { Bill } from '../../engine/kind'
import { refuse } from '../../service'
import type { World } from '../../world'
import type { Account } from '../../world/people'
import { openQtyOf, type PurchaseKind } from './progress'

/** The fields in which all sources of one bill must be equal. */
const agreement = {
  purchaseOuId: '采购组织',
  supplierId: '供应商',
  currencyId: '货币',
  billType: '单据类型',
  taxComputationModeId: '计税方式',
  amountComputationModeId: '计算方式',
}

/**
 * Adds what the sources have left to a bill. Each line begins with quantity 0, which is then scanned, typed, or taken
 * over from the source for all lines in one step.
 */
export function addSources(world: World, kind: PurchaseKind, bill: Bill, sources: Bill[]) {
  for (const source of sources) {
    if (source.status !== 4) refuse(`单据${source.billCode}未生效，不能流转`)
    const differentTerms = Object.entries(agreement)
      .filter(([field]) => Number(source[field]) !== Number(bill[field]))
      .map(([, name]) => name)
    if (differentTerms.length) refuse(`单据${source.billCode}的${differentTerms.join('、')}与当前单据不同`)
    const known = new Set(bill.lines.map((line) => line.sourceDtlId))
    const openLines = source.lines.filter((line) => !known.has(line.id) && openQtyOf(world, kind, line) > 0)
    if (!openLines.length) refuse(`单据${source.billCode}已流转，没有剩余数量`)
    for (const { codes: _codes, ...line } of openLines) {
      bill.lines.push({
        ...line,
        id: next(world, 'line', 70_001),
        sourceDtlId: line.id,
        qty: 0,
        codes: [],
        orgTaxSettlementAmount: 0,
        orgSettlementAmount: 0,
        orgTaxAmount: 0,
        taxSettlementAmount: 0,
        settlementAmount: 0,
        taxAmount: 0,
      })
    }
  }
}

/** Makes a new bill from what its sources have left. The caller adds it to `billsOf` once it is complete. */
export function makeFrom(
  world: World,
  user: Pick<Account, 'userId' | 'userName'>,
  kind: PurchaseKind,
  sources: Bill[],
  time = new Date(),
): Bill {
  const bill = newBill(world, kind, user, time)
  const [firstSource] = sources
  const timeText = time.toISOString()
  const copiedFields = Object.keys(kind.header).filter(
    (name) => firstSource[name] !== undefined && !name.endsWith('Attachments') && name !== 'manualCode',
  )
  Object.assign(bill, Object.fromEntries(copiedFields.map((name) => [name, firstSource[name]])), {
    billDate: timeText,
    sourceBillNo: sources.map((source) => source.billCode).join(','),
    modifiedBy: user.userName,
    modifiedTime: timeText,
    ...('arrivalDate' in kind.header && { arrivalDate: timeText }),
    ...('outDate' in kind.header && { outDate: timeText }),
  })
  addSources(world, kind, bill, sources)
  return bill
}
