import { subtract } from '@/common/posArithmetic'
import { computed, ref, watch } from 'vue'
import { call, ServerError, showError, useRights, type Translate } from '@/api'
import { isWithMaker, SET_BUTTONS, type BillButton } from '@/bills/review'
import { mayBeDone, refreshSet } from '@/changes'
import { serverTime } from '@/common'
import { knowsMembers } from '@/members'
import { dialogs, toast, usePage, withLoading, wording } from '@/platform'
import { useOpenTill, useTillTexts } from '@/pos/counter'
import { useRecord, type RecordRow } from '@/records'
import { collect, hasOtherOrder } from './collections'
import {
  cashSum,
  depositSum,
  gathered,
  linkage,
  newOrder,
  orderOf,
  recounted,
  changedTakings,
  spread,
  toSave,
  type Collection,
  type Deposit,
  type Header,
  type Order,
  type StoredOrder,
} from './paymentOrder'

const service = 'SdOndutyShiftPaymentService'
/** The calls of the review. The right to each has the same name. */
const urls: Record<string, string> = { send: 'Send', audit: 'Audit', antiSend: 'AntiSend', antiAudit: 'AntiAudit' }

const sums = <Row>(rows: Row[] | null, say: (row: Row) => unknown[]) =>
  (rows ?? []).map((row) => say(row).filter(Boolean).join(' ')).join('，')

/** The fields on the page, which draws them by itself. */
const rows: RecordRow<Order>[] = [
  { kind: 'date', label: ['salesDate1', '营业日期'], field: 'saleDate' },
  { kind: 'text', label: ['ShopName', '店铺名称'], field: 'shopName' },
  { kind: 'text', label: ['CashierName', '收银台'], field: 'counterName' },
  { kind: 'text', label: ['Cashier', '收银员'], field: 'cashier' },
  { kind: 'text', label: ['Frequencys', '班次'], field: 'className' },
  {
    kind: 'own',
    label: ['paymentDetails', '缴款明细'],
    field: 'deposits',
    textOf: ({ deposits }) => sums(deposits, (line) => [line.bankAccount, line.depositAmount, line.remark]),
  },
  {
    kind: 'own',
    label: ['collectionDetails', '收款明细'],
    field: 'rows',
    textOf: ({ rows: taken }) =>
      sums(taken, (row) => [wording.value(row.name), row.paymentName, row.amount, row.diffReason]),
  },
]

function faultOf({ saleDate, cashierId, counterId, classId, deposits, rows: takings }: Order, t: Translate) {
  const difference = subtract(depositSum(deposits), cashSum(takings ?? []))
  if (difference) return `${t('TheTotalAmountOfPayment', '缴款明细总金额应和收款明细的现金总金额一致')} (${difference})`
  const required: [unknown, string][] = [
    [saleDate, t('salesDate1', '营业日期')],
    [cashierId, t('Cashier', '收银员')],
    [counterId, t('CashierName', '收银台')],
    [classId, t('Frequencys', '班次')],
  ]
  const missing = required.find(([value]) => !value)
  if (missing) return missing[1] + t('required', '必填')
  return takings ? undefined : t('notCollected', '还没有取得收款明细，请在“收款明细”里重试')
}

const mayChange = ({ status }: Order) => isWithMaker(Number(status))

/** The name `Get` is assumed, and only the sandbox has answered to it. Where the service has another one, no saved order opens. */
const fetchOrder = async (id: number) => orderOf(await call.get<StoredOrder>('retailPort', `${service}/Get`, { id }))

/** The shift's orders: one at most. */
async function ordersOfShift({ ouId, shopId, cashierId, counterId, classId, saleDate }: Header) {
  const { items } = await call.post<{ items: Header[] | null }>('retailPort', `${service}/GetList`, {
    ouId: [ouId],
    shopId: [shopId],
    cashierId: [cashierId],
    counterId: [counterId],
    classIds: [classId],
    RouteName: 'shiftPaymentOrder',
    maxResultCount: 25,
    skipCount: 0,
  })
  return (items ?? []).filter((one) => one.saleDate.slice(0, 10) === saleDate.slice(0, 10)).map(({ id }) => id)
}

/** One payment order: what the shift took beside what is handed in, and the cash that goes to the bank. */
export function usePaymentOrder() {
  const t = useTillTexts()
  const { stack } = usePage()
  const linkageRules = ref<number>(linkage.depositsFillCash)
  const tillIsOpen = new Promise<void>((begin) => useOpenTill(begin))
  const otherOrderText = () => t('NotRepeatAddition', '当前店铺所选的营业日期已存在单据，不可以重复开单！')

  async function store(order: Order) {
    // The order may hold a colleague's changes by now, which may not fit.
    const fault = faultOf(order, t)
    if (fault) throw new ServerError(fault)
    if (await hasOtherOrder(order)) throw new ServerError(otherOrderText())
    const { id: storedId } = await call.post<{ id: number }>(
      'retailPort',
      `${service}/${order.id ? 'Update' : 'Create'}`,
      toSave(order, order.rows ?? [], order.deposits),
    )
    return { id: storedId }
  }

  const record = useRecord<Order>({
    prepare: () => tillIsOpen,
    blank: newOrder,
    load: fetchOrder,
    create: store,
    update: store,
    alike: ordersOfShift,
    remove: ({ id }) => call.delete('retailPort', `${service}/Delete`, { Id: id }),
    rows,
    faults(order) {
      const text = faultOf(order, t)
      return text ? [{ field: '', text }] : []
    },
    isEditable: mayChange,
    t,
  })
  const { form, state, id } = record
  const isModifiable = computed(() => mayChange(form.record))
  // If a chain has never set up these rights, everybody may take these steps.
  const { isHidden } = useRights('shiftPaymentOrder')
  const mayDoStep = (event: string) => !!urls[event] && !isHidden(urls[event])
  const buttons = computed(() =>
    SET_BUTTONS(form.record.status).filter(({ event }) =>
      event === 'save' ? form.isChanged || !id.value : !form.isChanged && id.value && mayDoStep(event),
    ),
  )

  let latestRequestNo = 0
  /** Another shift has another drawer, so its sums are requested anew. Only the latest choice counts. */
  async function changePicker(counted?: Collection[] | null) {
    const requestNo = ++latestRequestNo
    const order = { ...form.record }
    if (!order.saleDate || !order.cashierId || !order.counterId || !order.classId) return
    try {
      await withLoading(t('LoadingText', '加载中'), async () => {
        const isTwice = await hasOtherOrder(order)
        if (requestNo !== latestRequestNo) return
        if (isTwice) return toast(otherOrderText())
        if (!(await knowsMembers())) return toast(t('noMemberConfiguration', '会员配置信息未查到'))
        const { rows: takings, totals } = await collect(order)
        if (requestNo !== latestRequestNo) return
        const isFilled = linkageRules.value === linkage.depositsFillCash
        const newRows = isFilled ? spread(order.deposits, takings) : takings
        const collected = { ...totals, rows: counted ? recounted(takings, counted) : newRows }
        // The takings with which a new order begins don't count as typed.
        if (form.isChanged) form.change(collected)
        else await form.show({ ...form.record, ...collected })
      })
    } catch (error) {
      if (requestNo === latestRequestNo) showError(error)
    }
  }
  watch(state, (now) => now === 'ready' && !form.record.rows && changePicker())

  function choose(change: Partial<Header>) {
    const { record: before } = form
    // If the same shift was chosen again, its counted amounts stay.
    const shiftOf = ({ shopId, counterId, cashierId, classId, saleDate }: Header) =>
      [shopId, counterId, cashierId, classId, saleDate.slice(0, 10)].join()
    const isSame = shiftOf(before) === shiftOf({ ...before, ...change })
    form.change({ ...change, ...(!isSame && { rows: null }) })
    return changePicker(isSame ? before.rows : undefined)
  }

  /** Whether the order has all that the shift has taken. What is missing is brought in, to be counted and saved. */
  async function isComplete() {
    const counted = form.record.rows ?? []
    const { rows: takings, totals } = await withLoading(t('LoadingText', '加载中'), () => collect(form.record))
    const changes = changedTakings(counted, takings)
    if (!changes.length) return true
    form.change({ ...totals, rows: recounted(takings, counted) })
    const lines = changes.map(({ label, before, now }) => `${label} ${before} → ${now}`)
    await dialogs.alert({
      title: t('Tips', '提示'),
      content: [t('takingsChanged', '保存后收款有变化，收款明细已更新。请核对并保存后再送审。'), ...lines].join('\n'),
    })
    return false
  }

  function setDeposits(deposits: Deposit[]) {
    const { rows: takings } = form.record
    const isFilled = takings && linkageRules.value === linkage.depositsFillCash
    form.change({ deposits, ...(isFilled && { rows: spread(deposits, takings) }) })
  }

  function setRow(row: Collection, change: Collection) {
    const takings = form.record.rows!.map((other) => (other === row ? change : other))
    const isFilled = linkageRules.value === linkage.cashFillsDeposit
    form.change({ rows: takings, ...(isFilled && { deposits: gathered(form.record.deposits, takings) }) })
  }

  /** Loads the order as it is after a step. What a colleague has changed meanwhile still counts as unread. */
  async function reloadOrder() {
    const now = await fetchOrder(id.value)
    form.saved(now, now)
  }

  async function send({ event, labelLang, label }: BillButton) {
    // The rights may have been loaded after the buttons.
    if (!mayDoStep(event)) return
    const action = t(labelLang, label)
    if (['send', 'audit'].includes(event) && !(await record.accepts(action))) return
    try {
      if (event === 'send' && !(await isComplete())) return
      await withLoading(`${action}${t('underWay', '中')}`, async () => {
        const request = [
          {
            id: String(id.value),
            moduleUrl: 'shiftPaymentOrder',
            checkResult: 1,
            checkNote: '',
            checkTime: serverTime(),
            ouId: form.record.ouId,
          },
        ]
        const { succeeded, message } = await call.post<{ succeeded: boolean; message: string }>(
          'retailPort',
          `${service}/${urls[event]}`,
          request,
        )
        if (!succeeded) return toast(message)
        refreshSet()
        await reloadOrder()
      })
    } catch (error) {
      showError(error)
      // The step may have been done all the same.
      if (mayBeDone(error)) await reloadOrder().catch(() => {})
    }
  }

  return {
    form,
    state,
    linkageRules,
    isModifiable,
    mayDelete: computed(() => !!id.value && isModifiable.value && !isHidden('Delete')),
    buttons,
    load: record.load,
    changePicker: () => changePicker(),
    choose,
    setDeposits,
    setRow,
    run: (button: BillButton) => (button.event === 'save' ? record.save({ always: !id.value }) : send(button)),
    async remove() {
      if (await record.remove(t('checkDel', '是否确认删除?'))) await stack.back()
    },
  }
}
