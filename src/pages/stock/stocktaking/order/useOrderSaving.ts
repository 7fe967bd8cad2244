import { call, showError } from '@/api'
import { mayBeDone, untilDone } from '@/changes'
import { momentText, patch } from '@/common'
import { dialogs, withLoading } from '@/platform'
import {
  addLinesFromOffice,
  askHeader,
  byZones,
  ensureZoneRecord,
  forgetSubmission,
  isUnchanged,
  orderPath,
  describePiecesToClear,
  setSubmitFlag,
  stringifyPropertyDtos,
  submittedLines,
  submittedPage,
  setBookedQuantities,
  timesOfNow,
  type Order,
  type Zones,
} from '@/stocktaking'
import type { HeaderFields } from '../header/useHeaderFields'

const pageSize = 500

/** Saves an order's header, and copies its goods to the device to be counted. Counts are sent by `useSubmission`. */
export function useOrderSaving(order: Order, zones: Zones, fields: HeaderFields) {
  const { t } = order

  async function pageOfLines(skipCount: number) {
    const { items, totalCount } = await submittedPage(order.id, false, skipCount, pageSize)
    const rows = items.map((item) => ({
      ...item,
      specName: item.spec ?? item.specName,
      basProductPropertyRpcDtos: stringifyPropertyDtos(item.basProductPropertyRpcDtos),
    }))
    return { rows, totalCount }
  }

  /**
   * Replaces the local lines with those of the back end, as soon as the first page has loaded. With `keepsCounts` the local
   * lines stay, and only missing ones are added.
   */
  function reSyncDtl(keepsCounts: boolean) {
    return withLoading(t('stocktakingOrderLoadingTxt', '同步数据中'), async () => {
      const { billCode } = order.header
      const { rows, totalCount } = await pageOfLines(0)
      await addLinesFromOffice(billCode, rows, keepsCounts ? undefined : 'all')
      for (let skip = pageSize; skip < totalCount; skip += pageSize)
        await addLinesFromOffice(billCode, (await pageOfLines(skip)).rows)
    })
  }

  const forgetSubmitted = () =>
    Promise.all([setSubmitFlag(order.header.billCode, false), forgetSubmission(order.header.billCode)])

  /** Whether the back end has listed the order's goods, or somebody has counted some. */
  async function hasLines() {
    const pages = await withLoading(t('loading', '加载中'), () =>
      Promise.all([false, true].map((inZones) => submittedPage(order.id, inZones, 0, 1))),
    )
    return pages.some(({ totalCount }) => totalCount)
  }

  /** Lets the back end list the goods of the order, and copies them. With `mayBeFilled` the existing lines stay, with their counts. */
  async function loadAllSku({ mayBeFilled = false } = {}) {
    // The lines are stored under the order's number, which comes with its header.
    if (!order.header.billCode && !(await order.loadData())) return false
    let isFilled = mayBeFilled
    let isBegunAnew = false
    let isLoaded = false
    try {
      isFilled &&= await hasLines()
      if (!isFilled) {
        const body = { id: order.id, ouId: order.header.ouId }
        await withLoading(t('LoadingProducts', '加载商品中'), () =>
          call.post('inventoryPort', orderPath('AppAddAllSkuUpdate'), body),
        )
        isBegunAnew = true
        // An interrupted submission can't be completed any more. The record of what was submitted is kept until the goods
        // have loaded: otherwise the earlier count would be taken for a new one.
        await forgetSubmission(order.header.billCode)
      }
      await reSyncDtl(mayBeFilled)
      isLoaded = true
    } catch (error) {
      showError(error)
      // The back end may have started the count again nevertheless: then it no longer has what was submitted.
      if (isBegunAnew || (!isFilled && mayBeDone(error))) await forgetSubmitted().catch(console.error)
    }
    await order.loadLines()
    if (isLoaded && order.mode === byZones && order.currentZoneName)
      await ensureZoneRecord(order.header.billCode, order.currentZoneName)
    // Zones can be counted even if the goods couldn't be loaded.
    await zones.loadZoneData()
    return isLoaded
  }

  /**
   * Goods that aren't found only become 0 if the order lists them. So the user is told if the list couldn't be loaded, and
   * can try again.
   */
  async function listGoods(mayBeFilled: boolean): Promise<boolean> {
    if (await loadAllSku({ mayBeFilled })) return true
    if (!order.header.countPositiveEnabled) return false
    const content = t('countLacksGoods', '单据的商品没有加载成功。不加载的话，没盘到的商品库存不会变为 0。')
    return (await dialogs.confirm({ content, confirmText: t('again', '重试') })) && listGoods(true)
  }

  /**
   * Saves the changed header. Counted pieces stay in the order, even if it began with the wrong warehouse: they are compared
   * with the books of its present warehouse and time. The lines of a zone only have a part of the goods, and aren't compared
   * with the books.
   */
  async function saveAgain() {
    if (!(await isUnchanged(order))) return false
    const { stockId, invTime } = await askHeader(order.id)
    if (!(await order.saveData())) return false
    const isElsewhere = stockId !== order.header.stockId
    const isOfOtherTime = !order.header.zoning && momentText(invTime) !== momentText(order.header.invTime)
    if (!isElsewhere && !isOfOtherTime) return true
    return untilDone(async () => {
      const lines = await withLoading(t('loading', '加载中'), () => submittedLines({ ...order.header, id: order.id }))
      const isCounted = order.totalQty || zones.totalQty || lines.some(({ firstQty }) => Number(firstQty))
      // Nothing has been counted, so the goods of the former warehouse can be replaced.
      if (isElsewhere && !isCounted) return loadAllSku()
      await withLoading(t('loading', '加载中'), () => setBookedQuantities(order.header.billCode, lines))
      await order.loadLines()
      return true
    }, '单据已保存，但商品和账面数量还没有更新')
  }

  async function save() {
    if (!order.can(order.id ? 'Update' : 'Create') || !fields.paramsChecker()) return false
    if (order.id) return saveAgain()
    const isNew = await order.saveData()
    // An order found again among today's may have its goods already, and perhaps counts.
    return !!order.id && listGoods(!isNew)
  }

  /** Saves the header. The first save also loads the order's goods. */
  async function handleSave() {
    try {
      return await save()
    } catch (error) {
      showError(error)
      return false
    }
  }

  /**
   * Offers to set the order's times to now, since a new count must be compared with the present books. With the times of the
   * first count, the audit would book again whatever has moved since. Returns whether to go on.
   */
  async function renewTimes() {
    const times = order.can('Update') && timesOfNow(order.header)
    if (times) {
      const isRenewed = await dialogs.choose({
        content: t('countBeginsAt', '盘点开始时间还是 {0}，改为现在？', momentText(order.header.invTime)),
        confirmText: t('changeToNow', '改为现在'),
        cancelText: t('keepAsItIs', '不改'),
      })
      if (isRenewed === undefined) return false
      if (isRenewed) patch(order, { header: { ...order.header, ...times }, isModify: true })
    }
    // The back end lists the goods by the saved header.
    return !order.isModify || handleSave()
  }

  /** Clears what all devices have submitted, and lists the goods as the books have them at the order's time. */
  const beginAnew = async () => (await renewTimes()) && loadAllSku()

  return {
    handleSave,
    renewTimes,
    beginAnew,

    /** Starts the count anew with all goods of the order. */
    async loadAllFromCurrentStock() {
      if (!order.isModifiable) return
      if (zones.rows.some((zone) => zone.lines))
        return dialogs.alert(t('With_Good_Not_Load_Inv', '有分区盘点数据的单据不能加载商品!'))
      try {
        const { texts, isLost } = await describePiecesToClear(order)
        const content = [t('StocktakingOrderTips12', '加载商品将覆盖明细数据并提交，确定继续?'), ...texts].join('\n')
        const title = t('CodeRuleList15', '温馨提示')
        if (await dialogs.confirm({ title, content, destroys: isLost })) await beginAnew()
      } catch (error) {
        showError(error)
      }
    },
  }
}

export type OrderSaving = ReturnType<typeof useOrderSaving>
