import { reactive } from 'vue'
import { showError } from '@/api'
import { hasBatches } from '@/batches'
import { serverTime } from '@/common'
import { useAlone } from '@/components'
import { dialogs, toast, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import { kept } from '@/store'
import { addEmptyBatches } from '../counts/linesFromOffice'
import { missingSentPieces, ownPieces } from '../counts/sentLines'
import { findUnsendable } from '../counts/submissionCopy'
import { missingField } from '../headerRules'
import type { GoodsCheck, ZoneRow, Zones } from '../interfaces'
import { byZones, isWhole, quantityOf, type Order } from '../order'
import { isUnchanged } from '../isUnchanged'
import { stocktakingOrderSubmitType } from './kept'
import { uncounted } from './losses'
import { append, overwrite, type SubmitType } from './submissionPages'
import { colleaguesPieces, submittedLines, vanishedPieces } from './submittedLines'
import { notTicked, type Sender } from './useSender'

/** Checks whether counts can be submitted, and asks whether they are added to the submitted ones or replace them. */
export function useSubmission(order: Order, zones: Zones, check: GoodsCheck, sender: Sender) {
  const { t } = order
  const { alone } = useAlone()
  const storedType = stocktakingOrderSubmitType.get()
  const submission = reactive({
    /** −1 until it is chosen. */
    submitType: storedType === overwrite || storedType === append ? storedType : (-1 as SubmitType | -1),
    /** The user is choosing how to submit. */
    isChoosing: false,
    // Two submissions at the same time would delete each other's zones.
    handleSubmit: (chosen?: { submitType?: SubmitType }) => alone(() => handleSubmit(chosen)),
    confirmType: () => alone(confirmType),
    submitAsChosen: (options?: { skipProductFilterCheck?: boolean }) => alone(() => submitAsChosen(options)),
  })
  const selectedZones = () => zones.rows.filter((zone) => zone.selected)
  /**
   * Frozen zones are already on the back end. They are only sent again if the order no longer counts as submitted
   * because a zone was deleted, and no other zone is left to send.
   */
  const isSent = (zone: ZoneRow) =>
    zone.frozen && (order.isSubmitted || zones.rows.some((other) => !other.frozen && (other.selected || other.lines)))
  const zonesToSend = () => selectedZones().filter((zone) => !isSent(zone))
  /** The places whose counts are sent: the selected zones, or the lines outside. */
  const places = () => (order.mode === byZones ? zonesToSend().map((zone) => zone.locationCode) : [''])

  /** The reason why the counts can't be sent. */
  function fault() {
    if (order.mode !== byZones)
      return order.totalCount && !order.isElsewhere ? undefined : t('DetailIsNull', '明细不能为空')
    if (!zones.rows.length) return t('stocktakingOrderTips9', '请先添加分区数据')
    if (!selectedZones().length) return t('PleaseCheckThePartition', '请勾选分区')
    if (!zonesToSend().length) {
      // In a second count all other zones are still at 0. Among their names, the user would overlook the counted zone
      // that isn't ticked.
      const countedZones = zones.rows.filter(({ qty }) => qty)
      const untickedText = notTicked(countedZones, t) || notTicked(zones.rows, t)
      return untickedText
        ? `${t('chosenAreFrozen', '勾选的分区都已冻结')}\n${untickedText}`
        : t('allFrozen', '勾选的分区都已冻结，无需再次提交。要修改请先解冻')
    }
    const empty = zonesToSend().find((zone) => !zone.lines)
    return empty && t('CannotFreeze1', '分区{0}未添加数据，无法冻结', empty.locationCode)
  }

  /** Whether all lines can be sent as they are. */
  async function areLinesFine() {
    const line = await findUnsendable(
      order.header.billCode,
      places(),
      !order.parameters.ready || hasBatches(order.parameters.values),
    )
    if (!line) return true
    const zone = line.locationCode && t('zoneOfLine', '分区: {0}, ', line.locationCode)
    const place = `${zone}${t('codeOfLine', '条码: {0}', line.barcode)}`
    if (quantityOf(line.firstQty) === null) {
      await dialogs.alert(`${place} ${t('oddQuantity', '数量异常，请先检查。')}`)
      return false
    }
    const content = `${place} ${t('BatchesIsNull', '批次不能为空')}`
    // Otherwise the books would have its pieces twice: with their batches, and without one.
    if (zone) await dialogs.alert(`${content}\n${t('chooseBatchOfZone', '请打开该分区的扫描页，点“批次 -”选择批次。')}`)
    else toast(content)
    return false
  }

  async function start(chosen?: SubmitType) {
    let submitType = chosen
    if (!order.isModifiable || !order.id) return
    const missing = missingField(order.header, { hasScope: false })
    if (missing) return toast(t(...missing))
    await sender.loadLeft()
    if (order.unreadable) return toast(t('linesUnreadable', '本机的盘点明细读取失败'))
    if (sender.left) {
      const nextSubmission = await sender.finishLeft(sender.left)
      if (!nextSubmission) return
      // Pieces that the back end may already have must not be added again.
      submitType = sender.left ? nextSubmission.submitType : (submitType ?? nextSubmission.submitType)
    }

    const found = fault() ?? (await uncounted(order, places()))
    if (found) return toast(found)
    if (!(await areLinesFine())) return
    if (!isWhole(order.header) && !(await isUnchanged(order).catch(showError))) return
    if (submitType === undefined) return void (submission.isChoosing = true)
    submission.submitType = submitType
    await submitAsChosen()
  }

  async function handleSubmit({ submitType }: { submitType?: SubmitType } = {}) {
    try {
      await start(submitType)
    } catch (error) {
      order.dtlLoadErrorHandler(error, 'handleSubmit')
    }
  }

  async function confirmType() {
    if (submission.submitType === -1) return toast(t('DataSubmissionMode', '请选择数据提交模式!'))
    submission.isChoosing = false
    await submitAsChosen()
  }

  /**
   * Adding never lowers a number. If a number has become lower since the last submission, the user decides what to do.
   * `isShared` means that replacing would remove colleagues' pieces.
   */
  async function mayStayHigher(isShared: boolean) {
    const { lines, pieces } = await missingSentPieces(order.header.billCode)
    const content = isShared
      ? t(
          'appendThenDownload',
          '{0} 款少了 {1} 件，追加不会改少。要改少：追加后到数据同步下载盘点单，选“以后台明细为准”，减 {1} 件后覆盖。',
          lines,
          pieces,
        )
      : t(
          'appendKeepsHigher',
          '{0} 款的数量比上次提交时少了 {1} 件。追加只会增加，它们会保持上次提交的数量；要改少，请用覆盖。',
          lines,
          pieces,
        )
    return !lines || dialogs.confirm({ content, confirmText: t('appendAllTheSame', '仍然追加') })
  }

  /** Outside zones, adding only sends new pieces: it doesn't restore those that the back end has lost since. */
  async function mayAdd() {
    if (order.mode === byZones) return true
    const ownQtyBySku = await ownPieces(order.header.billCode)
    const loadedLines = [...ownQtyBySku.values()].some(Boolean)
      ? await withLoading(t('loading', '加载中'), () => submittedLines({ id: order.id, zoning: false }))
      : []
    const { skus, pieces } = vanishedPieces(loadedLines, ownQtyBySku)
    const content = t(
      'appendWithoutVanished',
      '本机提交过的 {0} 款 {1} 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。追加只加上新的数量；要恢复本机的数量，请用覆盖。',
      skus,
      pieces,
    )
    if (pieces && !(await dialogs.confirm({ content, confirmText: t('appendAllTheSame', '仍然追加') }))) return false
    return mayStayHigher(colleaguesPieces(loadedLines, ownQtyBySku).pieces > 0)
  }

  /** Zones belong to their device; the other lines are shared by all devices. */
  async function mayReplace() {
    if (order.mode === byZones) return true
    const [ownQtyBySku, backEndLines] = await withLoading(t('loading', '加载中'), () =>
      Promise.all([ownPieces(order.header.billCode), submittedLines({ id: order.id, zoning: false })]),
    )
    const [surplus, vanished] = [colleaguesPieces(backEndLines, ownQtyBySku), vanishedPieces(backEndLines, ownQtyBySku)]
    const content = [
      surplus.pieces > 0 &&
        (sender.left
          ? t(
              'overwriteUnsure',
              '单据里已有其中 {0} 款，共 {1} 件，可能就是刚才中断的提交。覆盖会用本机的数量替换它们。',
              surplus.skus,
              surplus.pieces,
            )
          : t(
              'overwriteColleagues',
              '同事已经提交了其中 {0} 款，共 {1} 件。覆盖会用本机的数量替换它们；要加在一起，请用追加。',
              surplus.skus,
              surplus.pieces,
            )),
      vanished.pieces > 0 &&
        t(
          'overwriteBringsBack',
          '本机提交过的 {0} 款 {1} 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。覆盖会恢复本机的数量。',
          vanished.skus,
          vanished.pieces,
        ),
    ].filter(Boolean)
    const question = { content: content.join('\n'), confirmText: t('overwriteAllTheSame', '仍然覆盖') }
    if (content.length && !(await dialogs.confirm(question))) return false
    // The back end first deletes all lines of these goods, and then only has those that are sent.
    await addEmptyBatches(
      order.header.billCode,
      backEndLines.filter(({ skuId, batchNo }) => batchNo && ownQtyBySku.has(Number(skuId))),
    )
    return true
  }

  async function submitAsChosen({ skipProductFilterCheck = false } = {}) {
    const submitType = submission.submitType as SubmitType
    // The check may have removed the last line.
    const found = fault()
    if (found) return toast(found)
    const placesToSend = places()
    try {
      if (!skipProductFilterCheck && check.kc0059Control && !(await check.maySubmit(placesToSend))) return
      if (!(await (submitType === append ? mayAdd() : mayReplace()))) return
      await sender.send({
        header: order.header,
        submitType,
        sign: serverTime().getTime(),
        zones: order.mode === byZones ? placesToSend : [],
        userName: kept.userName.get() ?? '',
        device: await deviceId(),
      })
    } catch (error) {
      showError(error)
    }
  }

  return submission
}

export type Submission = ReturnType<typeof useSubmission>
