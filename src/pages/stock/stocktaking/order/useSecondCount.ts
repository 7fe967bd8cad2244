import { computed, reactive, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { serverTime } from '@/common'
import { device, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import {
  dropSubmitted,
  earlierCount,
  clearLineCounts,
  isReviewed,
  notePresentCount,
  openZones,
  thawZones,
  type EarlierCount,
  type FreshStart,
  type Order,
  type Zones,
} from '@/stocktaking'
import type { OrderSaving } from './useOrderSaving'

/** The choice of a user who goes on with the present numbers, such as to correct them. */
const keep = 'keep'
type Way = FreshStart | typeof keep

/** A count that is started again begins at 0. The user chooses how, before anything is counted. */
export function useSecondCount(order: Order, zones: Zones, saving: Pick<OrderSaving, 'renewTimes' | 'beginAnew'>) {
  const { t } = order
  const previousCount = shallowRef<EarlierCount>()
  let isCorrection = false

  let latestRequestNo = 0
  /** The number of the latest request that was answered; answers to earlier ones are ignored. */
  let answeredRequestNo = 0
  /** Throws if there is no answer. The last result then stays. */
  async function look() {
    const requestNo = ++latestRequestNo
    if (isReviewed(order.header)) isCorrection = false
    const result = isCorrection ? undefined : await earlierCount(order)
    // Nothing changes on the sheet while the user is choosing.
    if (requestNo <= answeredRequestNo || secondCount.isChoosing) return
    answeredRequestNo = requestNo
    previousCount.value = result
  }
  /** A count may begin without a network, so a failure is ignored and nobody has to wait. */
  const tryToLook = () => look().catch(console.error)
  watch(() => [order.isModifiable, order.version && order.header, order.isSubmitted], tryToLook)

  async function empty() {
    if (!(await saving.renewTimes())) return false
    const { billCode } = order.header
    const names = zones.rows.map((zone) => zone.locationCode)
    const thisDevice = await deviceId()
    await withLoading(t('loading', '加载中'), async () => {
      await thawZones(order.id, names, thisDevice)
      await clearLineCounts(billCode, { inZones: true })
      await openZones(billCode, names)
    })
    await zones.loadZoneData()
    return true
  }

  const begin: Record<Way, () => unknown> = {
    load: () => saving.beginAnew(),
    async drop() {
      await dropSubmitted(order.header.billCode)
      await order.loadLines()
    },
    async clear() {
      await clearLineCounts(order.header.billCode, { inZones: false })
      await order.loadLines()
    },
    empty,
    keep: () => (isCorrection = true),
  }

  const textOf = ({ isSecond, ownSubmittedQty: ownQty }: EarlierCount) =>
    isSecond
      ? t('secondCountDue', '此单需要复盘，第二次盘点从 0 开始')
      : t('earlierCountHere', '此单已重新开始盘点，本机还有之前提交过的 {0} 件', ownQty)

  function rowsOf({ ways, ownSubmittedQty: ownQty, submittedQty, unsentQty, isSecond }: EarlierCount) {
    const unsentWarning = unsentQty ? t('unsentGoesToo', '。本机还没有提交的 {0} 件也会清除', unsentQty) : ''
    const unsentIsOld = t('unsentIsOld', '本机还没有提交的 {0} 件是上次盘点的：本机数量全部清零', unsentQty)
    const rows: Record<Way, { name: string; note: string }> = {
      load: {
        name: t('clearAllCounts', '全部清零'),
        note:
          t('nobodyHasBegun', '还没有人开始复盘：清除各设备已提交的 {0} 件，包括同事的', submittedQty) + unsentWarning,
      },
      drop: {
        name: isSecond ? t('othersHaveCleared', '同事已清零') : t('beginAtZero', '从 0 开始'),
        note: t('othersHaveBegun', '同事已重新加载商品：只去掉本机之前提交的 {0} 件', ownQty),
      },
      clear: { name: t('clearThisDevice', '本机清零'), note: unsentIsOld },
      empty: {
        name: t('emptyZones', '分区清零'),
        note: ownQty
          ? t('emptyZonesNote', '本机分区已提交的 {0} 件不再计入；重新盘点后请用“覆盖”提交', ownQty) + unsentWarning
          : unsentIsOld,
      },
      keep: ownQty
        ? { name: t('correctOnly', '只改数量'), note: t('correctOnlyNote', '不重新盘点，在现有数量上继续') }
        : unsentQty
          ? {
              name: t('goOnCounting', '继续盘点'),
              note: t('unsentIsNew', '本机还没有提交的 {0} 件是这次盘点的，在此基础上继续', unsentQty),
            }
          : {
              name: t('joinOrCorrect', '同事已清零，或只改数量'),
              note: t('joinsThem', '不清除，在已提交的 {0} 件上继续', submittedQty),
            },
    }
    return [...ways, keep as Way].map((id) => ({ id, ...rows[id] }))
  }

  /** Asks again, since the page may have been open for hours. A bad connection must not hold up the count. */
  const lookAgain = async () => {
    if (device.online) await Promise.race([tryToLook(), new Promise((resolve) => setTimeout(resolve, 2000))])
  }

  let answer = (_way?: Way) => {}
  /** Closing the sheet gives no answer: the user has changed their mind. */
  function ask() {
    secondCount.isChoosing = true
    return new Promise<Way | undefined>((resolve) => (answer = resolve))
  }

  const secondCount = reactive({
    title: computed(() => (previousCount.value ? textOf(previousCount.value) : '')),
    rows: computed(() => (previousCount.value ? rowsOf(previousCount.value) : [])),
    /** The sheet with the rows is open. */
    isChoosing: false,

    async choose(way: Way) {
      secondCount.isChoosing = false
      try {
        const isDone = (await begin[way]()) !== false
        if (isDone) {
          // A request that is still pending would bring the earlier count back.
          answeredRequestNo = latestRequestNo
          previousCount.value = undefined
          // The lines that are left on the device belong to the count that begins now.
          await notePresentCount(order.header.billCode, serverTime().getTime())
        }
        answer(isDone ? way : undefined)
      } catch (error) {
        showError(error)
        answer()
      }
    },

    /** Asks about an earlier count, if there is one. Returns whether to continue. */
    async mayCount() {
      // A second tap would open a second page, and the lower one would write its old counts over those of the upper one.
      await withLoading(t('loading', '加载中'), lookAgain)
      return !previousCount.value || !!(await ask())
    },

    /**
     * Asks about pieces that may belong to the earlier count. If the user puts them aside, there is nothing to submit yet. A
     * submission needs the network anyway, so it waits for the answer.
     */
    async maySubmit() {
      if (order.header.secondCountEnabled) {
        try {
          await withLoading(t('loading', '加载中'), look)
        } catch (error) {
          showError(error)
          return false
        }
      }
      return !previousCount.value?.isUnsure || (await ask()) === keep
    },
  })
  return secondCount
}
