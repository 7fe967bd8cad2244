import { computed, onScopeDispose, shallowRef } from 'vue'
import { showError } from '@/api'
import { retailPriceHandler } from '@/bills/goods'
import { specConfig, type BatchAnswer, type AddGoodsAnswer } from '@/bills/questions'
import { useTyped } from '@/changes'
import { countedScans, type CountedScan } from '@/localdb'
import { device, toast, usePage } from '@/platform'
import {
  addGoods,
  changeOrderLines,
  ensureZoneRecord,
  lineOf,
  linesOfSkus,
  setPrice,
  takeBatches,
  type Counted,
  type CountedLine,
  type Order,
  type Zones,
} from '@/stocktaking'
import { kept } from '@/store'
import type { LineEdits } from './useLineEdits'
import type { OrderSaving } from './useOrderSaving'

/** Pieces that came in together, at the same moment and for the same zone, are stored together. */
type Waiting = Counted & { locationCode: string; at: number }

interface Parts {
  zones: Zones
  saving: OrderSaving
  edits: LineEdits
}

/** Writes counted pieces into the order's local lines. Pieces that can't be written yet wait here. */
export function useIntake(order: Order, { zones, saving, edits }: Parts) {
  const { t } = order

  /** Counted, and not yet in the local lines: the order could not be saved, or the device had no room. */
  const waitingGoods = shallowRef<Waiting[]>([])
  const typed = useTyped({
    about: 'address',
    held: () => (waitingGoods.value.length ? waitingGoods.value : undefined),
    t,
    part: 'counts ',
    question: false,
  })
  waitingGoods.value = typed.takeOwn() ?? []
  void typed
    .resume()
    .then((earlierGoods) => earlierGoods && (waitingGoods.value = [...earlierGoods, ...waitingGoods.value]))
  // Users who leave a changed order are asked about that instead.
  usePage().onLeave(() => order.isModified || typed.mayReplace())

  /** Pieces from before this moment may have been stored by the last window, just before it went. */
  const openedAt = Date.now()
  const pageName = () => `intake/${order.header.billCode}`
  onScopeDispose(() => {
    if (order.id)
      countedScans(pageName())
        .forget(openedAt)
        // The next visit tries again.
        .catch(() => {})
  })

  async function store(goods: Counted[], locationCode: string, note: CountedScan) {
    const { billCode } = order.header
    const storedLines = (
      await linesOfSkus(
        billCode,
        locationCode,
        goods.map((item) => Number(item.skuId)),
      )
    ).map(lineOf)
    const groupId = kept.USER_INFO.get()?.groupId ?? 0
    const { changes, refusal } = addGoods(goods, storedLines, { header: order.header, locationCode, groupId })
    if (locationCode && changes.length) await ensureZoneRecord(billCode, locationCode)
    await changeOrderLines(billCode, changes, [note])
    if (refusal) toast(t(...refusal))
  }

  /**
   * Loads the order if necessary: after a reload an entry page may be open without it, and an order that was just saved may
   * still lack its number.
   */
  const ensureLoaded = async () => (order.isThere && !!order.header.billCode) || order.loadData()

  async function storeWaiting() {
    // Changes made by hand come first: the lines are read anew afterwards.
    if (!(await ensureLoaded()) || !(await edits.write())) return
    try {
      while (waitingGoods.value.length) {
        const [{ locationCode, at }] = waitingGoods.value
        const nextGoods = waitingGoods.value.filter((item) => item.locationCode === locationCode && item.at === at)
        const note = { page: pageName(), code: locationCode, at }
        const isStored = at < openedAt && (await countedScans(note.page).includes(note))
        if (!isStored) await store(nextGoods, locationCode, note)
        // Pieces that have come meanwhile stay for the next round.
        waitingGoods.value = waitingGoods.value.filter((item) => !nextGoods.includes(item))
      }
    } catch (error) {
      console.error(error)
      toast(t('SaveFailedPleaseRetry', '保存失败, 请重试!'))
    }
    await Promise.all([order.loadLines(), zones.loadZoneData()])
  }

  let storing: Promise<void> | undefined
  /** Adds goods to the count. A new order is saved first, and gets its goods from the back end before these are added. */
  async function specConfirmSave(goods: Counted[] = [], locationCode = '') {
    const at = Date.now()
    waitingGoods.value = [...waitingGoods.value, ...goods.map((item) => ({ ...item, locationCode, at }))]
    if (!order.id) await handleSave()
    else await (storing ??= storeWaiting().finally(() => (storing = undefined)))
  }

  /** The first save also takes in what was counted before it. */
  async function handleSave() {
    // The lines are loaded anew with the header.
    if (!(await edits.write())) return false
    const isFirst = !order.id
    const isSaved = await saving.handleSave()
    if (isFirst && order.id && waitingGoods.value.length) await specConfirmSave()
    return isSaved
  }

  /** Prices from the chain's price system are added after the lines are stored: a bad connection must not hold up the count. */
  async function addPrices(goods: Counted[], locationCode = '') {
    const { billCode, ouId } = order.header
    const priced = goods.map(({ skuId, retailPrice }) => ({ skuId, retailPrice }))
    await retailPriceHandler(ouId, priced)
    for (const [index, { skuId, retailPrice }] of priced.entries()) {
      if (retailPrice === goods[index].retailPrice) continue
      await setPrice(billCode, locationCode, skuId, retailPrice)
      for (const line of order.lines) if (line.skuId === skuId) line.retailPrice = Number(retailPrice)
    }
  }

  async function specConfirm({ add }: AddGoodsAnswer) {
    // The request to the page is still stored, also after a reload, and names the zone.
    const zone = specConfig.get()?.locationCode
    await specConfirmSave(add, zone)
    if (device.online) await addPrices(add, zone).catch(console.error)
  }

  async function batchConfirm({ data, modifyItem }: BatchAnswer) {
    if (!modifyItem || !(await ensureLoaded())) return
    const edited = modifyItem as CountedLine
    try {
      const storedLines = (await linesOfSkus(order.header.billCode, '', [edited.skuId])).map(lineOf)
      await changeOrderLines(order.header.billCode, takeBatches(data, edited, storedLines))
      await order.loadLines()
    } catch (error) {
      showError(error)
    }
  }

  return {
    specConfirm,
    batchConfirm,
    specConfirmSave,
    handleSave,
    /** The number of pieces that `specConfirmSave` still has to store. */
    waitingQty: computed(() => waitingGoods.value.reduce((sum, item) => sum + item.qty, 0)),
  }
}

export type Intake = ReturnType<typeof useIntake>
