import { computed } from 'vue'
import { call, showError, ServerError, useRights, useTexts } from '@/api'
import { isWithMaker } from '@/bills/review'
import { mayBeDone, isSame } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { assumed, leaveForm } from '@/finance'
import { toast, usePage, withLoading } from '@/platform'
import { useRecord } from '@/records'
import { kept } from '@/store'
import { billOfMonth, type ExpenseBill, type ExpenseFile, type ExpenseLine, type ExpenseMonth } from './bill'
import { expenseRows } from './facts'
import { itemsOfGroup, itemsOfOrganisation, lineOf, type ExpenseItem } from './items'

/** The expenses as they are entered. */
interface Expenses {
  status: number
  dtls: ExpenseLine[]
  attachments: ExpenseFile[]
}

const ask = <T>(method: string, body: unknown) => call.post<T>('settlementPort', `ShopExpense/${method}`, body)
const isChangeable = ({ status }: { status?: number }) => isWithMaker(status || 0)
const sumOf = (lines: ExpenseLine[]) =>
  lines.reduce((sum, { expenseAmount }) => FLOAT_CALC.add(sum, Number(expenseAmount) || 0), 0)

const isOfOneItem = (one: ExpenseLine, other: ExpenseLine) => one.expenseItemSubjectId === other.expenseItemSubjectId

/** Whether a bill has all of these lines and files. */
const holds = (bill: Pick<ExpenseBill, 'dtls' | 'attachments'>, { dtls, attachments }: Expenses) =>
  dtls.every((line) =>
    bill.dtls?.some(
      (other) => isOfOneItem(line, other) && Number(other.expenseAmount) === (Number(line.expenseAmount) || 0),
    ),
  ) && attachments.every(({ attachmentUrl }) => bill.attachments?.some((file) => file.attachmentUrl === attachmentUrl))

/** A shop's expenses of one month while they are entered. */
export function useExpense(month: ExpenseMonth) {
  const t = useTexts('Financial')
  const { stack } = usePage()
  const { can, load: loadRights } = useRights(assumed.expenseRights)
  const { ouId } = month
  /** The expense types that the organisation has chosen. If there are any, only these are offered. */
  let ownItems: ExpenseItem[] = []
  /** The record as last loaded from the service. */
  let loadedExpenses: Expenses | undefined

  const bodyOf = (id: number, { dtls, attachments }: Omit<Expenses, 'status'>, expenseAmount: number) => ({
    id,
    billCode: '',
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    ouId,
    shopId: month.shopId,
    expenseAmount,
    date: `${month.year}-${month.month}-01 00:00:00`,
    dtls: dtls.map((line) => ({ ...line, upd: true, expenseAmount: Number(line.expenseAmount) || 0 })),
    attachments,
  })
  function mustBeOpen(expenses: Expenses) {
    if (isChangeable(expenses)) return
    form.record.status = expenses.status
    throw new ServerError(t('auditedMeanwhile', '单据已送审或已审核，不能修改'))
  }
  async function load(id: number): Promise<Expenses> {
    const bill = await ask<Partial<ExpenseBill> | null>('Get', { id })
    if (!bill || (bill.shopId && Number(bill.shopId) !== month.shopId))
      throw new ServerError(t('billGone', '单据不存在或已被删除'))
    loadedExpenses = { status: bill.status ?? 0, dtls: bill.dtls ?? [], attachments: bill.attachments ?? [] }
    return { ...loadedExpenses }
  }

  const record: ReturnType<typeof useRecord<Expenses>> = useRecord<Expenses>({
    id: month.id,
    about: 'address',
    t,
    rows: expenseRows,
    isEditable: (now) => isChangeable(now) && can(record.id.value ? 'Update' : 'Create'),
    blank: () => ({ status: 0, dtls: ownItems.map(lineOf), attachments: [] }),
    async prepare() {
      ;[ownItems] = await Promise.all([itemsOfOrganisation(ouId), loadRights()])
      if (month.isByExpense && id.value) id.value = (await billOfMonth(month))?.id ?? id.value
    },
    load,
    async create(expenses) {
      const answer = await ask<{ id?: number } | null>('Create', bodyOf(0, expenses, sumOf(expenses.dtls)))
      // A month has one bill.
      const createdId = answer?.id ?? (await billOfMonth(month))?.id
      return createdId ? { id: createdId } : 'saved'
    },
    async update(expenses) {
      const twin = loadedExpenses!.dtls.find((line) =>
        expenses.dtls.some((newLine) => !newLine.id && isOfOneItem(newLine, line)),
      )
      if (twin)
        throw new ServerError(
          t(
            'enteredMeanwhile',
            '{0}已由别人登记：{1}。请删除您填写的，重新打开后把金额加上去',
            twin.expenseItemSubjectName,
            twin.expenseAmount,
          ),
        )
      // The total includes colleagues' entries.
      const dtls = expenses.dtls.filter((line) => !loadedExpenses!.dtls.some((other) => isSame(other, line)))
      const attachments = expenses.attachments.filter((file) => !file.id)
      await ask('Update', bodyOf(record.id.value, { dtls, attachments }, sumOf(expenses.dtls)))
    },
    async alike(expenses) {
      // A month has one bill; one with other lines is a colleague's.
      const found = await billOfMonth(month)
      return found && holds(found, expenses) ? [found.id] : []
    },
  })
  const { form, id } = record

  /** Saves what has changed. If the page stays open, it shows the bill as it is then. */
  async function save({ stays = false } = {}) {
    if (!form.record.dtls.length) return toast(t('pleaseAddExpense', '请添加费用项目'))
    if (!(await record.save({ isStep: true, always: !id.value })) || stays) return
    await leaveForm(stack, '/pages/financial/shopExpenseApp/shopExpenseAppList')
  }

  /** Changes a saved part at its service at once. It is identified by its id, so that nothing is done twice. */
  async function atOnce(text: string, work: () => Promise<unknown>, isDone: (bill: Expenses) => boolean) {
    try {
      await withLoading(text, async () => {
        const expenses = await load(id.value)
        mustBeOpen(expenses)
        if (!isDone(expenses)) await work()
      })
      return true
    } catch (error) {
      if (mayBeDone(error) && (await withLoading(text, () => load(id.value).then(isDone)).catch(() => false)))
        return true
      showError(error)
      return false
    }
  }

  /** Removes a saved part. Other new parts must be saved first. */
  async function takeOff(part: 'dtls' | 'attachments', partId?: number) {
    const { dtls, attachments } = form.record
    if (![...dtls, ...attachments].every((other) => other.id))
      return void toast(t('changeModify', '更改数据未保存，请保存后在操作'))
    if (!(await record.accepts(t('Delete', '删除'), true))) return
    const method = part === 'dtls' ? 'BatchDtlDelete' : 'BatchAttachmentDelete'
    const isDone = await atOnce(
      t('PendingDeletion', '删除中'),
      () => ask(method, [{ id: partId, ouId }]),
      (now) => !now[part].some((row) => row.id === partId),
    )
    if (isDone) toast(t('deleteSuccess', '删除成功'))
    return isDone
  }
  const isSaved = (part: { id?: number }) => !!id.value && !!part.id
  const fileOf = (url: string) => form.record.attachments.find(({ attachmentUrl }) => attachmentUrl === url)

  return {
    form,
    state: record.state,
    total: computed(() => sumOf(form.record.dtls)),
    isNew: computed(() => !id.value),
    load: record.load,
    save,
    offered: () =>
      withLoading(t('loading', '加载中'), async () => {
        const enteredItemIds = form.record.dtls.map(({ expenseItemSubjectId }) => expenseItemSubjectId)
        return (await (ownItems.length ? itemsOfOrganisation(ouId) : itemsOfGroup(ouId))).filter(
          (item) => !enteredItemIds.includes(item.id),
        )
      }),
    add: (item: ExpenseItem) => form.change({ dtls: [...form.record.dtls, lineOf(item)] }),
    write: (line: ExpenseLine, expenseAmount: number | string) =>
      form.change({ dtls: form.record.dtls.map((row) => (row === line ? { ...row, expenseAmount } : row)) }),
    async removeLine(line: ExpenseLine) {
      const mustGo = isSaved(line)
      if (mustGo && !(await takeOff('dtls', line.id))) return
      form.change({ dtls: form.record.dtls.filter((row) => (mustGo ? row.id !== line.id : row !== line)) })
      if (mustGo) await save()
    },
    async removeFile(url: string) {
      const file = fileOf(url)!
      const mustGo = isSaved(file)
      if (mustGo && !(await takeOff('attachments', file.id))) return
      form.change({ attachments: form.record.attachments.filter(({ attachmentUrl }) => attachmentUrl !== url) })
      if (mustGo) await save({ stays: true })
    },
    async remark(url: string, remark: string) {
      const file = fileOf(url)!
      if (isSaved(file)) {
        const isDone = await atOnce(
          t('saving', '保存中'),
          () => ask('UpdateAttachmentName', { Id: file.id, remark, name: '' }),
          (now) => now.attachments.some((row) => row.id === file.id && row.remark === remark),
        )
        if (!isDone) return
        toast(t('ModifySuccess', '修改成功'))
      }
      form.change({
        attachments: form.record.attachments.map((row) => (row.attachmentUrl === url ? { ...row, remark } : row)),
      })
      if (isSaved(file)) await save({ stays: true })
    },
    keep: (files: { fileName: string; fileUrl: string }[]) =>
      form.change({
        attachments: [
          ...form.record.attachments,
          ...files.map(({ fileName, fileUrl }) => ({ attachmentName: fileName, attachmentUrl: fileUrl, remark: '' })),
        ],
      }),
  }
}
