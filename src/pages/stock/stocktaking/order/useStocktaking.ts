import { cachedDataKey } from '@/bills/questions'
import { hasEntriesFor } from '@/changes'
import { patch } from '@/common'
import { dialogs, events, pageAddress, usePage } from '@/platform'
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

/**
 * The order page that was shown last: it has taken the flags, and may have counted. A link may open an order above another,
 * or above itself.
 */
let lastShown: symbol | undefined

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

  /** Reads the lines again if other pages have written into them: those that count leave a flag. */
  async function follow(isOld = false) {
    if (!page.isShown.value) return
    const isChanged = [isOld, scanFlag.take(), rfidFlag.take()].some(Boolean)
    if (!isChanged || !order.version || !order.id) return
    if (await edits.write()) await order.loadLines()
    else scanFlag.set(true)
  }

  async function open() {
    if (!order.id) return void (await order.getSystemParams())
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

  /** An interrupted submission may belong to the earlier count. If the user puts it aside, there is nothing to submit yet. */
  async function isOfThisCount() {
    if (!sender.left) return secondCount.maySubmit()
    if (!(await secondCount.mayCount())) return false
    await sender.loadLeft()
    return !!sender.left
  }

  // A scan page below this one may still write lines. While the user is typing a number they aren't loaded, since that would
  // render the field again.
  events.on('linesCounted', () => {
    if (!page.isShown.value || !order.version || document.activeElement?.matches('input')) return
    void follow()
    void zones.loadZoneData()
  })

  const self = Symbol('order page')
  page.onShow(() => {
    if (!order.id && scope.shop)
      patch(order.header, {
        stockId: scope.shop.stockId ?? '',
        stockName: scope.shop.stockName ?? '',
        stockTypeId: 1,
      })
    setMainDataBack.take((header) => patch(order, { header: { ...order.header, ...header }, isModify: true }))
    void follow(lastShown !== self)
    lastShown = self
    if (!order.version || !order.id) return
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
    /**
     * Pieces that were scanned for a new order before the device went off are offered first: once the order is saved, no page
     * leads to them.
     */
    save: () =>
      !order.id && hasEntriesFor(cachedDataKey(order), scope.place) ? counting.handleFastScan() : intake.handleSave(),
    /** Submits all that was counted: what is not yet in the local lines goes there first. */
    async handleSubmit() {
      if (intake.waitingQty.value) await intake.specConfirmSave()
      if (intake.waitingQty.value || !(await edits.write())) return
      if (await isOfThisCount()) await submission.handleSubmit()
    },
    backup: useBackup(order),
    openHeader() {
      const address = '/pages/inv/stocktakingOrder/stocktakingOrderHeader'
      return page.openWith(setMainDataStorage, order.header, pageAddress(address, { isOpen: order.isModifiable }))
    },
    loadAllFromCurrentStock: saving.loadAllFromCurrentStock,
    ...useOrderReview(order),
  }
}
