import type { Translate } from '@/api'
import type { Fact } from '@/changes'
import { moneyText } from '@/common'
import type { RecordRow } from '@/records'
import type { ExpenseBill, ExpenseFile, ExpenseLine } from './bill'
import { totalsOf, type MonthOfShop } from './settlement'

const amountText = (amount: unknown) => moneyText(Number(amount) || 0)

/** Several lines of a part may have the same name. */
function factsOfLines(part: string, lines: { name: string; amount: unknown }[]): Fact[] {
  const countByName = new Map<string, number>()
  return lines.map(({ name, amount }) => {
    const count = (countByName.get(name) ?? 0) + 1
    countByName.set(name, count)
    return { key: `${part} ${name} ${count}`, label: name, text: amountText(amount) }
  })
}

/** The facts of a bill that an auditor has seen, line by line, since other lines may have the same total. */
export const factsOfBill = ({ dtls, attachments, expenseAmount }: ExpenseBill, t: Translate): Fact[] => [
  { key: 'total', label: t('sum', '合计'), text: amountText(expenseAmount) },
  ...factsOfLines(
    'line',
    (dtls ?? []).map((line) => ({ name: line.expenseItemSubjectName, amount: line.expenseAmount })),
  ),
  ...(attachments ?? []).map((file) => ({
    key: `file ${file.attachmentUrl}`,
    label: t('attachment', '附件'),
    text: file.attachmentName,
  })),
]

/** The facts of a month's settlement, which shows what is spread over several months as well. */
export function factsOfMonth(month: MonthOfShop, t: Translate): Fact[] {
  const sums = totalsOf(month)
  const paid = t('PaidAmount', '已付')
  const parts = [
    { key: 'registered', label: t('shopRegisterAmountfees', '店铺登记费用'), paid: sums.registeredPaid },
    { key: 'amortized', label: t('amortizationFees', '摊销费用'), paid: sums.amortizedPaid },
    { key: 'fees', label: t('administrationFees', '管理费用'), paid: sums.feesPaid },
  ] as const
  return [
    ...parts.flatMap(({ key, label, paid: done }) => [
      { key, label, text: amountText(sums[key]) },
      { key: `${key} paid`, label: `${label} ${paid}`, text: amountText(done) },
    ]),
    ...factsOfLines(
      'registered',
      (month.shopRegisterAmountDto ?? []).map((line) => ({ name: line.expenseItemName, amount: line.amortizedAmount })),
    ),
    ...factsOfLines(
      'amortized',
      (month.amortizationAmountDto ?? []).map((line) => ({
        name: line.expenseItemName,
        amount: line.currentAmortizedAmount,
      })),
    ),
  ]
}

/** The form renders its rows itself. These rows are only used to show what a colleague has changed. */
export const expenseRows: RecordRow<{ dtls: ExpenseLine[]; attachments: ExpenseFile[] }>[] = [
  {
    kind: 'own',
    label: ['expenseItems', '费用项'],
    field: 'dtls',
    textOf: ({ dtls }) =>
      dtls.map((line) => `${line.expenseItemSubjectName} ${amountText(line.expenseAmount)}`).join('、'),
  },
  {
    kind: 'own',
    label: ['attachment', '附件'],
    field: 'attachments',
    textOf: ({ attachments }) =>
      attachments.map(({ attachmentName, remark }) => [attachmentName, remark].filter(Boolean).join(' ')).join('、'),
  },
]
