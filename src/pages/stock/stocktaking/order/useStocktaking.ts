import { dialogs, events, usePage } from '@/platform'
import { rfidFlag } from '@/scan'
import { scanFlag, useSender, useSubmission, useZones } from '@/stocktaking'
import { kept, state } from '@/store'
import { useBackup } from '../backup/useBackup'
import { useGoodsCheck } from '../conditions/useGoodsCheck'
import { setMainDataBack, setMainDataStorage } from '../header/kept'
import { useHeaderFields } from '../header/useHeaderFields'
import { useZoneWork } from '../zones/useZoneWork'
import { useOrderCounting } from './useOrderCounting'
import { useIntake } from './useIntake'
import { useLineEdits } from './useLineEdits'
import { useOrder } from './useOrder'
import { useOrderReview } from './useOrderReview'
import { useOrderSaving } from './useOrderSaving'
import { useScanParameters } from './useScanParameters'
import { useSecondCount } from './useSecondCount'

/** The stocktaking order: a module for each part of the work, each made from those before it. */
export function useStocktaking() {
  const page = usePage()
  const order = useOrder()
  const { t, scope } = order
  const zones = useZones(order)
  const check = useGoodsCheck(order, zones)
  const fields = useHeaderFields(order, {
    t,
    scope,
    dates: { daysAhead: 1, emptiesRefused: false },
  })
  const saving = useOrderSaving(order, zones, fields)
  const edits = useLineEdits(order)
  const intake = useIntake(order, { zones, saving, edits })
  const secondCount = useSecondCount(order, zones, saving)
  const counting = useOrderCounting(order, {
    check,
    fields,
    edits,
    intake,
    parameters: useScanParameters(order),
    mayBegin: () => secondCount.mayCount(),
  })
  const sender = useSender(order, zones)
  const zoneWork = useZoneWork(order, zones, check, counting, sender)
  const submission = useSubmission(order, zones, check, sender)

  /** Other pages have counted since the lines were read. */
  let isOld = false
  async function follow() {
    if (!isOld || !page.shown.value || !order.version || !(await edits.write())) return
    isOld = false
    await order.loadLines()
  }

  async function open() {
    if (!order.id) return void (await order.getSystemParams())
    isOld = false
    if (!(await order.loadData())) return
    // Something may have been counted meanwhile.
    await Promise.all([follow(), zones.loadZoneData()])
  }

  async function begin() {
    if (state.downLoadTaskCache.status === 1) {
      void dialogs.alert(t('StocktakingOrderTips3', '当前正在同步数据，无法操作盘点数据'))
    }
    if (!order.id) {
      const user = kept.USER_INFO.get()
      order.header.firstCounter = user?.employeeName ?? user?.userName ?? ''
    }
    await open()
  }
  void begin()

  /** A submission that was cut off may be of the count before. Whoever puts that aside has nothing to submit yet. */
  async function isOfThisCount() {
    if (!sender.left) return secondCount.maySubmit()
    if (!(await secondCount.mayCount())) return false
    await sender.loadLeft()
    return !!sender.left
  }

  // A link may have opened the order twice, or above its scan page: the flags below tell only one of its pages.
  events.on('linesCounted', () => {
    isOld = true
    // The lines are drawn anew: whoever types a number goes on, and sees the others later.
    if (!page.shown.value || document.activeElement?.matches('input')) return
    void follow()
    void zones.loadZoneData()
  })

  page.onShow(() => {
    if (!order.id && scope.shop)
      Object.assign(order.header, {
        stockId: scope.shop.stockId ?? '',
        stockName: scope.shop.stockName ?? '',
        stockTypeId: 1,
      })
    setMainDataBack.take((header) => Object.assign(order, { header: { ...order.header, ...header }, isModify: true }))
    // Pages that have written into the local lines leave a flag: then the lines are read again.
    isOld = [isOld, scanFlag.take(), rfidFlag.take()].some(Boolean)
    if (!order.version || !order.id) return
    void follow()
    void zones.loadZoneData()
  })

  return {
    order,
    zones,
    check,
    fields,
    intake,
    counting,
    zoneWork,
    sender,
    submission,
    edits,
    secondCount,
    open,
    /** Submits all that was counted: what is not yet in the local lines goes there first. */
    async handleSubmit() {
      if (intake.waitingQty.value) await intake.specConfirmSave()
      if (intake.waitingQty.value || !(await edits.write())) return
      if (await isOfThisCount()) await submission.handleSubmit()
    },
    backup: useBackup(order),
    openHeader: () =>
      page.openWith(setMainDataStorage, order.header, '/pages/inv/stocktakingOrder/stocktakingOrderHeader'),
    loadAllFromCurrentStock: saving.loadAllFromCurrentStock,
    ...useOrderReview(order),
  }
}
