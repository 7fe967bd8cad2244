import { rowsFrom, type Text } from '@/api'
import type { BillListKind, ListedBill } from '@/bills/list'
import { patch, TIMEZONE_TRANS } from '@/common'
import { daysOf } from '@/lists'

export interface Payable extends ListedBill {
  billCode: string
  billType: number
  supplierId: number
  supplierName: string
  /** The orders that it covers. */
  poBillCode: string
  payStatus: number
  businessStatus: number
  stockName: string
  qty: number
  checkTime: string
  orgPayAmount: number
  orgPaidAmount: number
  arrears: number
  currencyName?: string
  exrateValue?: number
}

interface Answer {
  items: Payable[]
  totalCount: number
  unPayCount: number
  partPayCount: number
  payCount: number
}

type Query = {
  supplierId: number
  supplierName: string
  billCode: string
  poBillCode: string
  payStatus: number
  beginTime: Date | ''
  endTime: Date | ''
  purchaseOuId: number
}

/** The first day of an earlier month, in the user's time zone. */
const firstOfMonth = (before: number, now: Date) =>
  TIMEZONE_TRANS(new Date(now.getFullYear(), now.getMonth() - before, 1, 12), { isZeroHour: true }) as Date

/** By `payStatus`. */
export const payStatuses: Record<number, { text: Text; color: 'red' | 'orange' | 'green' }> = {
  1: { text: ['Unpaid', '未付款'], color: 'red' },
  2: { text: ['476SPYT02', '部分付款'], color: 'orange' },
  3: { text: ['PaySuccess', '已付款'], color: 'green' },
}

/** The pages of the bills by their types. */
const pages: Record<number, string> = { 2: 'purchaseStockIn', 6: 'purchaseStockOut' }

/** The deliveries of one supplier, and how much is paid. `counts` has the number of bills for each status; 0 means all. */
export const reconciliation = (
  counts: Partial<Record<number, number>>,
): BillListKind<Query, Payable, unknown, Answer> => {
  const codes: string[] = []
  return {
    pageKey: 'supplierReconciliationAndPay',
    texts: 'supplierReconciliationAndPay',
    service: 'arap',
    url: 'SupplierReconciliation/GetListByApp',
    pageFields: ['skipCount', 'maxResultCount'],
    query: ({ ouId }) => ({
      billCode: '',
      supplierId: 0,
      supplierName: '',
      poBillCode: '',
      payStatus: 1,
      beginTime: '',
      endTime: '',
      purchaseOuId: ouId,
    }),
    presets: (asked, { scope: { supplier } }) =>
      void (supplier && patch(asked, { supplierId: supplier.id, supplierName: supplier.name })),
    needs: ({ supplierId }) => (supplierId ? undefined : ['isSupplierBool', '供应商']),
    rows(answer, { payStatus = 0 }) {
      // Where a supplier has nothing to show, the service leaves the list out.
      const { totalCount = 0, unPayCount, partPayCount, payCount } = answer
      Object.assign(counts, [totalCount, unPayCount, partPayCount, payCount])
      // The service returns the bills without ids, so each code gets a number.
      const numbered = rowsFrom<Payable>(answer).map((row) => ({
        ...row,
        id: codes.includes(row.billCode) ? codes.indexOf(row.billCode) + 1 : codes.push(row.billCode),
      }))
      return { items: numbered, totalCount: counts[payStatus] ?? 0 }
    },
    tabs: [1, 2, 3, 0].map((payStatus) => ({
      text: payStatuses[payStatus]?.text ?? ['all', '全部'],
      fields: { payStatus },
      count: () => counts[payStatus],
    })),
    period: {
      offers: [['last7days', ['nearlyWeek', '近一周']], 'thisMonth', 'threeMonths'],
      first: 'last7days',
      custom: true,
      // Months begin with their first day, and end today.
      fields([beginTime, endTime], chosen, now) {
        if (chosen === 'thisMonth') return { beginTime: firstOfMonth(0, now), endTime: daysOf('today', now)[1] }
        return { beginTime: chosen === 'threeMonths' ? firstOfMonth(2, now) : beginTime, endTime }
      },
    },
    search: [
      { field: 'billCode', text: ['BillCode', '单号'] },
      { field: 'poBillCode', text: ['poBillCode', '采购订单号'] },
    ],
    filters: [
      {
        kind: 'pick',
        key: 'supplier',
        label: ['isSupplierBool', '供应商'],
        ids: 'supplierId',
        names: 'supplierName',
        required: true,
        isLocked: ({ scope }) => !!scope.supplier,
        request: () => ({ key: 'supplier', control: '2', title: '选供应商', multiple: false }),
        take: ([row]) => ({ supplierId: Number(row.id), supplierName: String(row.contactName) }),
      },
    ],
    detail: (_id, _context, row) =>
      `pages/supplyChain/${pages[row?.billType ?? 0] ?? pages[2]}/${pages[row?.billType ?? 0] ?? pages[2]}List?billCodeList=${row?.billCode}`,
    opensFirst: false,
  }
}
