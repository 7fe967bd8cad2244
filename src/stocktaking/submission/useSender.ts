import { reactive, watch } from 'vue'
import { call, ReportedError, ServerError, showError, type Translate } from '@/api'
import { refreshSet } from '@/changes'
import { modifyInformation, selectInformation } from '@/localdb'
import { dialogs, toast, withLoading } from '@/platform'
import { setSubmitFlag } from '../counts/lines'
import { sentZones } from '../counts/sentLines'
import {
  completeSubmission,
  forgetSubmission,
  isAsKept,
  keepSubmission,
  lastSubmission,
  linesOfSubmission,
  markTaken,
  type KeptSubmission,
} from '../counts/submissionCopy'
import { openZones } from '../counts/zones'
import type { Sending, ZoneRow, Zones } from '../interfaces'
import { withoutDevice, zoneCode, type Order } from '../order'
import { isUnchanged } from '../isUnchanged'
import { orderPath } from '../service'
import { thawZones } from '../zones/thaw'
import {
  append,
  lockOf,
  overwrite,
  pageBody,
  requestOf,
  type SubmissionRequest,
  type SubmitType,
} from './submissionPages'

/** Names the zones that were counted but aren't sent, since they aren't ticked. */
export function notTicked(zones: readonly ZoneRow[], t: Translate) {
  const left = zones.filter(({ selected, frozen, lines }) => !selected && !frozen && lines)
  const names = left.map(({ locationCode }) => locationCode).join('、')
  return names && t('zonesNotTicked', '分区 {0} 没有勾选，还没有提交', names)
}

const placesOf = ({ zones }: SubmissionRequest) => (zones.length ? zones : [''])

/**
 * How sending the pages has ended. "refused": a page was not accepted. "waits": there is no network or no sign-in, so
 * the rest is sent later. "broken": the back end failed on a page, and may do so each time, so waiting might never end.
 */
type Result = 'done' | 'refused' | 'waits' | 'broken'

const resultOf = (error: unknown): Result => {
  if (error instanceof ReportedError) {
    if (error.status === 401) return 'waits'
    return error.outcome === 'refused' ? 'refused' : error.status >= 500 ? 'broken' : 'waits'
  }
  return error instanceof ServerError && error.outcome === 'refused' ? 'refused' : 'broken'
}

/**
 * Sends counts in pages. The lines are copied first. If the submission is interrupted, it later continues from the page
 * that failed, with the same pages, so that nothing is added twice.
 */
export function useSender(order: Order, zones: Zones) {
  const { t } = order
  const billCode = () => order.header.billCode
  const sender = reactive({
    /** A submission that was cut off. */
    left: undefined as KeptSubmission | undefined,
    loadLeft,
    send,
    finishLeft,
    isLeft: (zone: string): boolean => !!sender.left && placesOf(requestOf(sender.left)).includes(zone),
  }) satisfies Sending

  async function loadLeft() {
    if (!order.id) return
    // Counts that others have submitted can be sent for review from any device. This is set before the tables are
    // read, since the buttons would otherwise move under the user's finger.
    if (order.isElsewhere) order.isSubmitted = order.totalQty > 0
    try {
      const [submission, flags] = await Promise.all([
        lastSubmission(billCode()),
        selectInformation('stocktakingSubmitRecord', { billCode: billCode() }),
      ])
      sender.left = submission?.isOpen ? submission : undefined
      if (!order.isElsewhere) order.isSubmitted = flags.length > 0
    } catch (error) {
      order.dtlLoadErrorHandler(error, 'loadLeft')
    }
  }
  // Any change of the counts removes the order's mark as submitted.
  watch(() => [order.version, order.isDtlModify, zones.rows], loadLeft)

  async function sendPage(request: SubmissionRequest, page: number, pages: number) {
    const lines = await linesOfSubmission(billCode(), page)
    // Reading and sending are separate tasks, so that the screen stays responsive.
    await new Promise((next) => setTimeout(next))
    await call.post('inventoryPort', orderPath('AppUpdate'), pageBody(request, lines, page, pages))
  }

  const openAgain = async ({ zones: zoneNames, device }: SubmissionRequest) =>
    zoneNames.length && withLoading(t('Submitting', '提交中'), () => thawZones(order.id, zoneNames, device))

  /**
   * Deletes zones from the back end before they are sent again. Zones are sent as a whole, and it isn't agreed on
   * whether that adds to the old count or replaces it.
   */
  async function clearZones({ zones: zoneNames, device }: SubmissionRequest) {
    const zonesToClear = await sentZones(billCode(), zoneNames)
    const frozen = zonesToClear.filter((name) => zones.rows.some((zone) => zone.frozen && zone.locationCode === name))
    if (frozen.length) {
      // Only an open zone can be deleted. The zone is also opened on this device until it has been sent, because the
      // next submission would otherwise leave it out.
      await thawZones(order.id, frozen, device)
      await openZones(billCode(), frozen)
      await zones.loadZoneData()
    }
    for (const locationCode of zonesToClear) {
      const zone = { stockcountId: Number(order.id), locationCode: zoneCode(locationCode, device) }
      await call.post('inventoryPort', orderPath('AppZoningDelete'), zone)
      // No real count is -1, so the zone counts as changed, and 送审 waits until the zone has arrived.
      const gone = { firstQty: -1, taken: 0, productUniqueCode: '' }
      await modifyInformation('stocktakingSentLine', gone, { billCode: billCode(), locationCode })
    }
  }

  /** Sends the remaining pages. If that fails, the user has been informed. */
  async function sendPages(submission: KeptSubmission): Promise<Result> {
    const { pages, taken } = submission
    const request = requestOf(submission)
    const text = t('Submitting', '提交中')
    let page = taken
    try {
      if (!taken && request.zones.length && request.submitType === append)
        await withLoading(text, () => clearZones(request))
      while (page < pages) {
        await withLoading(pages > 1 ? `${text} ${page + 1}/${pages}` : text, () => sendPage(request, page + 1, pages))
        await markTaken(billCode(), ++page, request.submitType === append)
      }
      // The back end freezes zones when it receives their pages. Zones with newer counts are still open on this device,
      // so they are opened on the back end again.
      if (!(await isAsKept(billCode(), placesOf(request)))) await openAgain(request)
      return 'done'
    } catch (error) {
      showError(
        error instanceof ServerError
          ? new ServerError(withoutDevice(error.message, request.device), error.details, error.outcome)
          : error,
      )
      const result = resultOf(error)
      // Somebody may have sent or audited the order meanwhile, so its present state is shown.
      if (result === 'refused') await isUnchanged(order).catch(() => {})
      return result
    }
  }

  /**
   * All pages have arrived. If nothing was counted after the lines were copied, the order is submitted and its zones
   * are frozen. Returns "changed" when something was counted after that, and "more" when zones were left out.
   */
  async function finish(submission: KeptSubmission): Promise<'changed' | 'more' | undefined> {
    const request = requestOf(submission)
    const isReplaced = request.submitType === overwrite
    const lock = request.zones.length ? lockOf(request) : undefined
    const isSame = await withLoading(t('Submitting', '提交中'), () =>
      completeSubmission(billCode(), placesOf(request), isReplaced, lock),
    )
    refreshSet()
    await zones.loadZoneData()
    // Zones that were counted while the submission was interrupted still have to be sent.
    const isAll = !request.zones.length || !zones.rows.some((zone) => zone.selected && !zone.frozen && zone.lines)
    if (!isAll) await setSubmitFlag(billCode(), false)
    await loadLeft()
    if (!isSame) return 'changed'
    const modeText = request.submitType === append ? t('additional', '追加') : t('cover', '覆盖')
    // A second count sets all zones to 0. The names of those not yet counted would fill the screen each time.
    const countedZones = zones.rows.filter(({ qty }) => qty)
    toast(
      request.zones.length
        ? [t('FreezeSuccessful', '冻结成功'), notTicked(countedZones, t)].filter(Boolean).join('\n')
        : t('SubmittedSuccessfullyWithModel', '提交({0})成功', modeText),
    )
    return isAll ? undefined : 'more'
  }

  /** Sends the lines of these zones as they are now. */
  async function send(request: SubmissionRequest) {
    const submission = await withLoading(t('Submitting', '提交中'), () =>
      keepSubmission(billCode(), placesOf(request), JSON.stringify(request), request.submitType === overwrite),
    )
    const result = await sendPages(submission)
    if (result === 'done') {
      if ((await finish(submission)) === 'changed')
        await dialogs.alert(t('submittedBefore', '提交已完成。提交的数据之后又有变化，请再次提交。'))
      return
    }
    // No page has been accepted, so there is nothing to finish.
    if (result === 'refused' && !(await lastSubmission(billCode()))?.taken) await forgetSubmission(billCode())
    await loadLeft()
  }

  /**
   * Finishes a submission that was cut off. If there is more to submit, returns how: newer counts are sent in the same
   * way, so that one tap submits all that the screen shows.
   * A submission that fails each time is given up, but remembered until its lines are replaced, since the back end may
   * have them.
   */
  async function finishLeft(submission: KeptSubmission): Promise<{ submitType?: SubmitType } | undefined> {
    const version = order.version
    const result = await sendPages(submission)
    if (result === 'done') return (await finish(submission)) && { submitType: requestOf(submission).submitType }
    await loadLeft()
    if (result === 'waits' || !order.isModifiable) return undefined
    // Somebody has sent the order and taken it back meanwhile. The submission is kept, since its pages may have
    // arrived, and they are accepted again now.
    if (result === 'refused' && order.version !== version) return undefined
    const content = t(
      'giveUpSubmission',
      '上次中断的提交无法继续。放弃它，按现在的盘点数据重新提交吗？盘点数据不会丢失。',
    )
    const unsure = t('pageReplaced', '有一页（最多 500 行）没有收到结果，可能已经提交，所以会用“覆盖”提交。')
    if (!(await dialogs.confirm(result === 'broken' ? `${content}\n${unsure}` : content))) return undefined
    // The submission is given up even if its zones can't be opened again, because it would otherwise wait for ever.
    await openAgain(requestOf(submission)).catch(showError)
    if (result === 'broken') return { submitType: overwrite }
    await forgetSubmission(billCode())
    await loadLeft()
    return {}
  }

  return sender
}

export type Sender = ReturnType<typeof useSender>
