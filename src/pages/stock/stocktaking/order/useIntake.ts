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
  const waiting = shallowRef<Waiting[]>([])
  const typed = useTyped({
    about: 'address',
    held: () => (waiting.value.length ? waiting.value : undefined),
    t,
    part: 'counts ',
    question: false,
  })
  waiting.value = typed.own() ?? []
  void typed.resume().then((left) => left && (waiting.value = [...left, ...waiting.value]))
  // Users who leave a changed order are asked about that instead.
  usePage().onLeave(() => order.isModified || typed.mayReplace())

  /** Pieces from before this moment may have been stored by the last window, just before it went. */
  const begun = Date.now()
  const notes = () => `intake/${order.header.billCode}`
  onScopeDispose(() => {
    if (order.id)
      countedScans(notes())
        .forget(begun)
        // The next visit tries again.
        .catch(() => {})
  })

  async function store(goods: Counted[], locationCode: string, note: CountedScan) {
    const { billCode } = order.header
    const known = (
      await linesOfSkus(
        billCode,
        locationCode,
        goods.map((item) => Number(item.skuId)),
      )
    ).map(lineOf)
    const groupId = kept.USER_INFO.get()?.groupId ?? 0
    const { changes, refusal } = addGoods(goods, known, { header: order.header, locationCode, groupId })
    if (locationCode && changes.length) await ensureZoneRecord(billCode, locationCode)
    await changeOrderLines(billCode, changes, [note])
    if (refusal) toast(t(...refusal))
  }

  /**
   * Loads the order if necessary: after a reload an entry page may be open without it, and an order that was just saved may
   * still lack its number.
   */
  const isThere = async () => (order.isThere && !!order.header.billCode) || order.loadData()

  async function storeWaiting() {
    // Changes made by hand come first: the lines are read anew afterwards.
    if (!(await isThere()) || !(await edits.write())) return
    try {
      while (waiting.value.length) {
        const [{ locationCode, at }] = waiting.value
        const taken = waiting.value.filter((item) => item.locationCode === locationCode && item.at === at)
        const note = { page: notes(), code: locationCode, at }
        const isStored = at < begun && (await countedScans(note.page).includes(note))
        if (!isStored) await store(taken, locationCode, note)
        // Pieces that have come meanwhile stay for the next round.
        waiting.value = waiting.value.filter((item) => !taken.includes(item))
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
    waiting.value = [...waiting.value, ...goods.map((item) => ({ ...item, locationCode, at }))]
    if (!order.id) await handleSave()
    else await (storing ??= storeWaiting().finally(() => (storing = undefined)))
  }

  /** The first save also takes in what was counted before it. */
  async function handleSave() {
    // The lines are loaded anew with the header.
    if (!(await edits.write())) return false
    const isFirst = !order.id
    const isSaved = await saving.handleSave()
    if (isFirst && order.id && waiting.value.length) await specConfirmSave()
    return isSaved
  }

  /** Prices from the chain's price system are added after the lines are stored: a bad connection must not hold up the count. */
  async function price(goods: Counted[], locationCode = '') {
    const { billCode, ouId } = order.header
    const priced = goods.map(({ skuId, retailPrice }) => ({ skuId, retailPrice }))
    await retailPriceHandler(ouId, priced)
    for (const [at, { skuId, retailPrice }] of priced.entries()) {
      if (retailPrice === goods[at].retailPrice) continue
      await setPrice(billCode, locationCode, skuId, retailPrice)
      for (const line of order.lines) if (line.skuId === skuId) line.retailPrice = Number(retailPrice)
    }
  }

  async function specConfirm({ add }: AddGoodsAnswer) {
    // The request to the page is still stored, also after a reload, and names the zone.
    const zone = specConfig.get()?.locationCode
    await specConfirmSave(add, zone)
    if (device.online) await price(add, zone).catch(console.error)
  }

  async function batchConfirm({ data, modifyItem }: BatchAnswer) {
    if (!modifyItem || !(await isThere())) return
    const edited = modifyItem as CountedLine
    try {
      const known = (await linesOfSkus(order.header.billCode, '', [edited.skuId])).map(lineOf)
      await changeOrderLines(order.header.billCode, takeBatches(data, edited, known))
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
    waitingQty: computed(() => waiting.value.reduce((sum, item) => sum + item.qty, 0)),
  }
}

export type Intake = ReturnType<typeof useIntake>
