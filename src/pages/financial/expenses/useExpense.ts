import { computed, ref } from 'vue'
import { call, once, showError, ServerError, useRights, useTexts } from '@/api'
import { FLOAT_CALC } from '@/common'
import { leaveFor } from '@/finance'
import { refreshSet } from '@/lists'
import { toast, usePage, withLoading } from '@/platform'
import { useRecordForm } from '@/records'
import { kept } from '@/store'
import { billOfMonth, type ExpenseBill, type ExpenseFile, type ExpenseLine, type ExpenseMonth } from './bill'
import { itemsOfGroup, itemsOfOrganisation, lineOf, type ExpenseItem } from './items'

const ask = <T>(method: string, body: unknown) => call.post<T>('settlementPort', `ShopExpense/${method}`, body)
const isOpen = (status?: number) => status === undefined || status === 0 || status === 3
const sameLines = (one: ExpenseLine[], other: ExpenseLine[]) =>
  one.every((line) =>
    other.some(
      ({ expenseItemSubjectId, expenseAmount }) =>
        expenseItemSubjectId === line.expenseItemSubjectId && Number(expenseAmount) === Number(line.expenseAmount),
    ),
  )
const sumOf = (lines: ExpenseLine[]) =>
  lines.reduce((sum, { expenseAmount }) => FLOAT_CALC.add(sum, Number(expenseAmount) || 0), 0)
const holdsFiles = (files: ExpenseFile[], there: ExpenseFile[] | null) =>
  files.every(({ attachmentUrl }) => there?.some((file) => file.attachmentUrl === attachmentUrl))

/** A shop's expenses of one month while they are entered. */
export function useExpense(month: ExpenseMonth) {
  const t = useTexts('Financial')
  const { stack } = usePage()
  const { can, load: loadRights } = useRights('shopExpense')
  const { id, ouId } = month
  const isNew = !id
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const status = ref<number>()
  const right = isNew ? 'Create' : 'Update'
  const form = useRecordForm({
    record: { dtls: [] as ExpenseLine[], attachments: [] as ExpenseFile[] },
    rows: [],
    t,
    isEditable: () => state.value === 'ready' && isOpen(status.value) && can(right),
  })
  const total = computed(() => sumOf(form.record.dtls))
  /** Whether the organisation has items of its own: only these are offered then. */
  let hasOwnItems = false

  const bill = () => ask<Partial<ExpenseBill> | null>('Get', { id })
  function show({ dtls, attachments, status: now }: Partial<ExpenseBill>) {
    form.record = { dtls: dtls ?? [], attachments: attachments ?? [] }
    status.value = now
    form.isChanged = false
  }
  async function load() {
    state.value = 'loading'
    try {
      const [items, saved] = await Promise.all([itemsOfOrganisation(ouId), isNew ? undefined : bill(), loadRights()])
      hasOwnItems = items.length > 0
      if (saved === null) throw new ServerError(t('billGone', '单据不存在或已被删除'))
      show(saved ?? { dtls: items.map(lineOf) })
      state.value = 'ready'
    } catch (error) {
      state.value = 'failed'
      showError(error)
    }
  }
  void load()

  /** What is kept of a bill is kept by its service alone, as long as the bill is open. */
  async function mustBeOpen() {
    const now = await bill()
    if (now && isOpen(now.status)) return now
    status.value = now?.status
    throw new ServerError(t('auditedMeanwhile', '单据已送审或已审核，不能修改'))
  }
  const sent = (dtls: ExpenseLine[], attachments: ExpenseFile[]) => ({
    id,
    billCode: '',
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    ouId,
    shopId: month.shopId,
    expenseAmount: total.value,
    date: `${month.year}-${month.month}-01 00:00:00`,
    dtls: dtls.map((line) => ({ ...line, expenseAmount: Number(line.expenseAmount) || 0 })),
    attachments,
  })

  async function create() {
    const { dtls, attachments } = form.record
    return once(
      t('saving', '保存中'),
      () => ask('Create', sent(dtls, attachments)),
      async () => {
        // A month has one bill: it is there, or it isn't.
        const there = await billOfMonth(month)
        return !!there && sameLines(dtls, there.dtls ?? []) && holdsFiles(attachments, there.attachments)
      },
    )
  }
  async function update() {
    const dtls = form.record.dtls.filter(({ upd }) => upd)
    const attachments = form.record.attachments.filter((file) => !file.id)
    return once(
      t('saving', '保存中'),
      async () => {
        const { dtls: there } = await mustBeOpen()
        // A colleague's lines are part of the sum as he has left them.
        const others = (there ?? []).filter((line) => !dtls.some((own) => own.id === line.id))
        await ask('Update', { ...sent(dtls, attachments), expenseAmount: sumOf([...others, ...dtls]) })
      },
      async () => {
        const there = await bill()
        return !!there && sameLines(dtls, there.dtls ?? []) && holdsFiles(attachments, there.attachments ?? [])
      },
    )
  }

  /** Saves what has changed. Whoever stays sees the bill as it is then. */
  async function save({ stays = false } = {}) {
    if (!form.record.dtls.length) return toast(t('pleaseAddExpense', '请添加费用项目'))
    if (!isNew && !form.isChanged) return
    if (!form.isEditable || !form.isSound() || !(await (isNew ? create() : update()))) return
    form.isChanged = false
    refreshSet()
    if (stays) await load()
    else await leaveFor(stack, '/pages/financial/shopExpenseApp/shopExpenseAppList')
  }

  /** Takes a saved part off at once; what else is new must be saved before. */
  async function takeOff(
    method: string,
    part: { id?: number },
    isGone: (bill: Partial<ExpenseBill> | null) => boolean,
  ) {
    const { dtls, attachments } = form.record
    if (![...dtls, ...attachments].every((other) => other.id))
      return void toast(t('changeModify', '更改数据未保存，请保存后在操作'))
    const isDone = await once(
      t('PendingDeletion', '删除中'),
      async () => {
        await mustBeOpen()
        await ask(method, [{ id: part.id, ouId }])
      },
      async () => isGone(await bill()),
    )
    if (isDone) toast(t('deleteSuccess', '删除成功'))
    return isDone
  }
  const without = <T>(rows: T[], gone: T) => rows.filter((row) => row !== gone)

  return {
    form,
    state,
    total,
    isNew,
    load,
    save,
    offered: () =>
      withLoading(t('loading', '加载中'), async () => {
        const known = form.record.dtls.map(({ expenseItemSubjectId }) => expenseItemSubjectId)
        return (await (hasOwnItems ? itemsOfOrganisation(ouId) : itemsOfGroup(ouId))).filter(
          (item) => !known.includes(item.id),
        )
      }),
    add: (item: ExpenseItem) => form.change({ dtls: [...form.record.dtls, lineOf(item)] }),
    write: (line: ExpenseLine, expenseAmount: number | string) =>
      form.change({ dtls: form.record.dtls.map((row) => (row === line ? { ...row, expenseAmount, upd: true } : row)) }),
    async removeLine(line: ExpenseLine) {
      if (
        !isNew &&
        line.id &&
        !(await takeOff('BatchDtlDelete', line, (now) => !now?.dtls?.some((row) => row.id === line.id)))
      )
        return
      form.change({ dtls: without(form.record.dtls, line) })
      if (!isNew && line.id) await save()
    },
    async removeFile(url: string) {
      const file = form.record.attachments.find(({ attachmentUrl }) => attachmentUrl === url)!
      if (
        !isNew &&
        file.id &&
        !(await takeOff('BatchAttachmentDelete', file, (now) => !now?.attachments?.some((row) => row.id === file.id)))
      )
        return
      form.change({ attachments: without(form.record.attachments, file) })
      if (!isNew && file.id) await save({ stays: true })
    },
    async remark(url: string, remark: string) {
      const file = form.record.attachments.find(({ attachmentUrl }) => attachmentUrl === url)!
      if (!isNew && file.id) {
        const isDone = await once(
          t('saving', '保存中'),
          async () => {
            await mustBeOpen()
            await ask('UpdateAttachmentName', { Id: file.id, remark, name: '' })
          },
          async () => !!(await bill())?.attachments?.some((row) => row.id === file.id && row.remark === remark),
        )
        if (!isDone) return
        toast(t('ModifySuccess', '修改成功'))
      }
      form.change({ attachments: form.record.attachments.map((row) => (row === file ? { ...row, remark } : row)) })
      if (!isNew && file.id) await save({ stays: true })
    },
    keep: (stored: { fileName: string; fileUrl: string }[]) =>
      form.change({
        attachments: [
          ...form.record.attachments,
          ...stored.map(({ fileName, fileUrl }) => ({ attachmentName: fileName, attachmentUrl: fileUrl, remark: '' })),
        ],
      }),
  }
}
