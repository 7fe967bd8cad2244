import { computed, reactive } from 'vue'
import { call, isUnanswered, showError } from '@/api'
import { refreshSet, SET_BUTTONS, type BillButton } from '@/bills'
import { FLOAT_CALC } from '@/common'
import { knowsMembers } from '@/members'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { useTillTexts } from '@/pos'
import { collect, isSettled } from './collections'
import {
  cashSum,
  depositSum,
  gathered,
  linkage,
  newHeader,
  spread,
  toSave,
  type Collection,
  type Deposit,
  type Header,
  type StoredOrder,
} from './paymentOrder'

const service = 'SdOndutyShiftPaymentService'
const urls: Record<string, string> = { send: 'Send', audit: 'Audit', antiSend: 'AntiSend', antiAudit: 'AntiAudit' }

/** One payment order: what the shift took beside what is handed in, and the cash that goes to the bank. */
export function usePaymentOrder() {
  const t = useTillTexts()
  const { query, rename, stack, onLeave } = usePage()
  const stored = () => Number(query.text('id')) || 0

  const order = reactive({
    header: newHeader() as Header,
    rows: [] as Collection[],
    deposits: [] as Deposit[],
    linkageRules: linkage.depositsFillCash as number,
    /** Somebody has typed or chosen something since it was stored. */
    isModified: false,
    isLoaded: false,
    /** The rows are those of the chosen shift, and not merely missing. */
    isCollected: false,
    failed: false,
  })
  const isModifiable = computed(() => [0, 3].includes(Number(order.header.status)))
  const buttons = computed(() =>
    SET_BUTTONS(order.header.status).filter(({ event }) =>
      event === 'save' ? order.isModified || !order.header.id : !order.isModified && order.header.id,
    ),
  )
  /** A new order went out and nothing came back: it may be there. */
  let mayBeStored = false
  let asked = 0

  async function read(id: number) {
    const { sdOndutyShiftPaymentDtlDto, sdOndutyShiftPaymentDepositDto, ...header } = await call.get<StoredOrder>(
      'retailPort',
      `${service}/Get`,
      { id },
    )
    asked++
    Object.assign(order, {
      header,
      rows: sdOndutyShiftPaymentDtlDto ?? [],
      deposits: sdOndutyShiftPaymentDepositDto ?? [],
      isModified: false,
      isCollected: true,
    })
    if (id !== stored()) rename({ id })
  }

  async function load() {
    order.failed = false
    try {
      if (stored()) await read(stored())
      order.isLoaded = true
      if (!stored()) await changePicker()
    } catch (error) {
      order.failed = true
      showError(error)
    }
  }

  const refuseSecond = () => toast(t('NotRepeatAddition', '当前店铺所选的营业日期已存在单据，不可以重复开单！'))

  /** Another shift, another drawer: its sums are asked for anew. Only the latest choice counts. */
  async function changePicker() {
    const own = ++asked
    const { saleDate, cashierId, counterId, classId } = order.header
    Object.assign(order, { rows: [], isCollected: false })
    if (!saleDate || !cashierId || !counterId || !classId) return
    try {
      await withLoading(t('LoadingText', '加载中'), async () => {
        const header = { ...order.header }
        const isTwice = await isSettled(header)
        if (own !== asked) return
        if (isTwice) return refuseSecond()
        if (!(await knowsMembers())) return toast(t('noMemberConfiguration', '会员配置信息未查到'))
        const { rows, totals } = await collect(header)
        if (own !== asked) return
        Object.assign(order.header, totals)
        Object.assign(order, {
          rows: order.linkageRules === linkage.depositsFillCash ? spread(order.deposits, rows) : rows,
          isCollected: true,
        })
      })
    } catch (error) {
      if (own === asked) showError(error)
    }
  }

  function choose(change: Partial<Header>) {
    Object.assign(order.header, change)
    order.isModified = true
    return changePicker()
  }

  function setDeposits(deposits: Deposit[]) {
    Object.assign(order, { deposits, isModified: true })
    if (order.linkageRules === linkage.depositsFillCash) order.rows = spread(deposits, order.rows)
  }

  function setRow(row: Collection, change: Collection) {
    order.rows = order.rows.map((other) => (other === row ? change : other))
    order.isModified = true
    if (order.linkageRules === linkage.cashFillsDeposit) order.deposits = gathered(order.deposits, order.rows)
  }

  function fault() {
    const { saleDate, cashierId, counterId, classId } = order.header
    if (depositSum(order.deposits) !== cashSum(order.rows)) {
      const text = t('TheTotalAmountOfPayment', '缴款明细总金额应和收款明细的现金总金额一致')
      return `${text} (${FLOAT_CALC.subtract(depositSum(order.deposits), cashSum(order.rows))})`
    }
    const required: [unknown, string][] = [
      [saleDate, t('salesDate1', '营业日期')],
      [cashierId, t('Cashier', '收银员')],
      [counterId, t('CashierName', '收银台')],
      [classId, t('Frequencys', '班次')],
    ]
    const missing = required.find(([value]) => !value)
    return missing && missing[1] + t('required', '必填')
  }

  /** The order that went out without an answer. */
  async function findStored() {
    const { ouId, shopId, cashierId, counterId, classId, saleDate } = order.header
    const asks = {
      ouId: [ouId],
      shopId: [shopId],
      cashierId: [cashierId],
      counterId: [counterId],
      classIds: [classId],
      RouteName: 'shiftPaymentOrder',
      maxResultCount: 25,
      skipCount: 0,
    }
    const { items } = await call.post<{ items: Header[] | null }>('retailPort', `${service}/GetList`, asks)
    return items?.find((one) => one.saleDate.slice(0, 10) === saleDate.slice(0, 10))
  }

  async function save() {
    const reason = fault()
    if (reason) return toast(reason)
    try {
      await withLoading(t('LoadingText', '加载中'), async () => {
        if (await isSettled(order.header)) {
          const own = mayBeStored && (await findStored())
          return own ? read(own.id) : refuseSecond()
        }
        if (!order.isCollected) return toast(t('notCollected', '还没有取得收款明细，请在“收款明细”里重试'))
        const { id } = await call.post<{ id: number }>(
          'retailPort',
          `${service}/${order.header.id ? 'Update' : 'Create'}`,
          toSave(order.header, order.rows, order.deposits),
        )
        refreshSet()
        await read(id)
      })
    } catch (error) {
      mayBeStored ||= isUnanswered(error) && !order.header.id
      showError(error)
    }
  }

  async function send({ event, labelLang, label }: BillButton) {
    const { id, ouId } = order.header
    try {
      await withLoading(`${t(labelLang, label)}${t('underWay', '中')}`, async () => {
        const request = [
          {
            id: String(id),
            moduleUrl: 'shiftPaymentOrder',
            checkResult: 1,
            checkNote: '',
            checkTime: new Date(),
            ouId,
          },
        ]
        const { succeeded, message } = await call.post<{ succeeded: boolean; message: string }>(
          'retailPort',
          `${service}/${urls[event]}`,
          request,
        )
        if (!succeeded) return toast(message)
        refreshSet()
        await read(id)
      })
    } catch (error) {
      showError(error)
      // It may have been done all the same.
      if (isUnanswered(error)) await read(id).catch(() => {})
    }
  }

  async function remove() {
    if (!(await dialogs.destroy(t('checkDel', '是否确认删除?'), t('Delete', '删除')))) return
    try {
      await withLoading(t('loadingPleaseWait', '加载中，请稍候'), () =>
        call.delete('retailPort', `${service}/Delete`, { Id: order.header.id }),
      )
      order.isModified = false
      refreshSet()
      toast(t('deleteSuccess', '删除成功'))
      await stack.back()
    } catch (error) {
      showError(error)
    }
  }

  onLeave(() => !order.isModified || dialogs.discard())
  return {
    order,
    isModifiable,
    buttons,
    load,
    changePicker,
    choose,
    setDeposits,
    setRow,
    run: (button: BillButton) => (button.event === 'save' ? save() : send(button)),
    remove,
  }
}
