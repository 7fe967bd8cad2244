import { call } from '@/api'
import type { BillKind } from '@/bills/bill'
import type { LineChanges } from '@/bills/lines'
import { FLOAT_CALC, GetDateTime } from '@/common'
import type { Scope } from '@/store'
import type { Candidate } from '../kept'
import { kinds } from '../kinds'
import { missingFault, paramsChecker, saleBill, type Rules } from '../saleBill'
import type { SaleHeader } from '../saleHeader'
import type { SaleLine } from '../saleLine'

const kind = kinds.saleSoChange

/** A line of a change order: `cancelQty` of its pieces are cancelled, or they are delivered on another day. */
export interface ChangeLine extends SaleLine {
  /** The changed order, and its line there. */
  sBillCode?: string
  soDtlId?: number
  /** The pieces that are left. */
  targetQty?: number
  downPayment?: number
  /** The part of the down payment that goes back. */
  cancelDownPayment?: number
  orgDeliveryDate?: string
  deliveryDateStr?: string
  /** The new and the former value of the field that is changed. */
  changeFieldValue?: unknown
  orgChangeFieldValue?: unknown
}

/** Whether a change order changes the quantity that is still wanted. Otherwise it changes the day of delivery. */
export const changesQty = ({ changeFieldId }: SaleHeader) => Number(changeFieldId) === 1

/** A line with another cancelled quantity, with the quantity left and the down payment to return calculated from it. */
export function withCancelQty(line: ChangeLine, cancelQty: number): ChangeLine {
  const ordered = Number(line.qty || 0)
  return {
    ...line,
    cancelQty,
    targetQty: FLOAT_CALC.subtract(ordered, cancelQty),
    cancelDownPayment: FLOAT_CALC.divide(FLOAT_CALC.multiply(Number(line.downPayment ?? 0), cancelQty), ordered),
  }
}

/** A line as the page shows it. The service has the same two fields for a changed quantity and a changed day. */
export function readLine(line: ChangeLine, header: SaleHeader): ChangeLine {
  const { changeFieldValue: newValue, orgChangeFieldValue: oldValue } = line
  if (changesQty(header)) return withCancelQty(line, Number(newValue ?? 0))
  return {
    ...line,
    orgDeliveryDate: oldValue as string,
    deliveryDate: newValue as string,
    deliveryDateStr: GetDateTime(newValue as string, 'date'),
  }
}

/** Chosen lines of orders as lines of a change: at first all that is left of them is taken back. */
export const changedLines = (chosen: Candidate[], header: SaleHeader): ChangeLine[] =>
  chosen.map((row) => {
    const line: ChangeLine = {
      ...(row as unknown as SaleLine),
      soDtlId: row.id,
      id: 0,
      sBillCode: row.billCode,
      sbillSeq: row.seq,
    }
    if (!changesQty(header))
      return { ...line, orgChangeFieldValue: row.deliveryDate, changeFieldValue: row.deliveryDate }
    const remainingQty = Number(row.surplusQty ?? 0)
    // The former value is the quantity that the order had already cancelled. `cancelQty` is what this change order
    // cancels, as on every line.
    return { ...withCancelQty(line, remainingQty), orgChangeFieldValue: row.cancelQty, changeFieldValue: remainingQty }
  })

function body(header: SaleHeader, { add = [], upd = [], del = [] }: LineChanges) {
  const [first]: ChangeLine[] = add
  const updatedLines = upd.map((line: ChangeLine): ChangeLine => ({
    ...line,
    changeFieldValue: changesQty(header) ? line.cancelQty : line.deliveryDate,
  }))
  const lines = [...add, ...updatedLines].map(({ originQty: _qty, loaded: _loaded, ...line }: ChangeLine) => line)
  return {
    ...header,
    sBillCode: header.sBillCode || first?.sBillCode || '',
    status: Number(header.status || 0),
    stockId: Number(header.stockId || 0),
    saleSoChangeDtls: lines,
    deleteDtlIds: del.map((line) => line.id),
    debounce: true,
  }
}

export function changeOrder(scope: Scope, rules: Rules): BillKind<SaleHeader> {
  const saleBillKind = saleBill(kind, scope, rules)
  /** The header, which says what the lines mean, is loaded with them; but not after a reload with changes. */
  let header: Promise<SaleHeader> | undefined
  return {
    ...saleBillKind,
    fetchHeader: (id) => (header = saleBillKind.fetchHeader(id)),
    async fetchLines(id, skip, take) {
      const [{ items, ...page }, loadedHeader] = await Promise.all([
        saleBillKind.fetchLines(id, skip, take),
        header ?? saleBillKind.fetchHeader(id),
      ])
      return { ...page, items: items.map((line) => readLine(line, loadedHeader)) }
    },
    check(currentHeader, lines, t) {
      if (currentHeader.id)
        return paramsChecker(kind, { header: currentHeader, parameters: { values: rules.parameters() } }, lines, t)
      return missingFault(rules.newBillRows(), currentHeader, t)
    },
    async save(currentHeader, changes) {
      const answer = await (currentHeader.id ? call.put : call.post)<{ id: number } | null>(
        'sale',
        `SaleSoChange/${currentHeader.id ? 'Update' : 'Create'}`,
        body(currentHeader, changes),
      )
      return { id: currentHeader.id || answer!.id }
    },
  }
}
