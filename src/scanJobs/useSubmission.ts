import { ref } from 'vue'
import { call, GET_SYSTEM_PARAMS, reasonOf, ServerError, showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { mayBeDone, refreshSet } from '@/changes'
import { useAlone } from '@/components'
import { countedScans } from '@/localdb'
import { device, dialogs, events, toast, usePage, withLoading } from '@/platform'
import { findUncountedCodes } from '@/scan'
import { kept } from '@/store'
import { listenToHub, type Result } from './hub'
import type { CountedLine } from './kind'
import { warehouseOf } from './warehouseOf'
import type { ScanJob } from './scanJob'
import { askToTakeOut, submissionQuestion, withoutBatch } from './submissionWords'

/** Submits the counts of a job, which become a bill. */
export function useSubmission(job: ScanJob, load: (isFresh?: boolean) => Promise<void>) {
  const { kind } = job
  const t = useBillTexts()
  const { stack } = usePage()
  const { busy: submitting, alone } = useAlone()
  /** Why the counts were refused: it may name a piece. */
  const refusalReason = ref('')

  /** If the setting can't be loaded, it counts as off. */
  async function readSetting() {
    if (!kind.setting) return false
    const found = await GET_SYSTEM_PARAMS({ ouId: Number(kept.ouId.get()) || 0 }).catch(() => undefined)
    return found?.[kind.setting] === '1'
  }
  const setting = readSetting()

  /** A refusal may arrive as a normal answer. */
  function checked(answer: Result | Result[] | null | undefined): Result {
    const result = [answer].flat()[0] ?? {}
    if (result.isSuccess === false) throw new ServerError(result.result || t('OperationFailed', '操作失败'))
    return result
  }

  async function listen() {
    try {
      return await listenToHub()
    } catch (error) {
      console.error(error)
      throw new ServerError(t('notConnected', '没有连上服务器，请稍后再试'))
    }
  }

  async function send(lines: CountedLine[]) {
    const { service, url, urlWhenSet, body } = kind.submit
    const context = { t, groupId: kept.USER_INFO.get()?.groupId ?? 0, stockId: warehouseOf(job.bill).stockId }
    const isSet = await setting
    await job.flush()
    const hub = kind.isLong ? await listen() : undefined
    try {
      // From here on the outcome is unknown until there is an answer.
      await job.submitted('sent')
      const answer = call
        .post<Result | Result[] | null>(service, (isSet && urlWhenSet) || url, body(job.bill, lines, context))
        .then(checked)
      // The end of the work may be reported before its request is confirmed, or without that.
      const giveUpOrWait = (error: unknown) => {
        if (!mayBeDone(error) || !device.online) throw error
      }
      const result = checked(
        await (hub ? Promise.race([hub.result, answer.then(() => {}, giveUpOrWait).then(() => hub.result)]) : answer),
      )
      const billCode = result.billCode || result.result || ''
      // An outcome that can't be noted is asked about the next time.
      await job.submitted('done', billCode).catch(console.error)
      return billCode
    } catch (error) {
      if (!mayBeDone(error)) await job.submitted('')
      throw error
    } finally {
      hub?.close()
    }
  }

  /** Lists reload, and so does the bill's own page if it is open. */
  function tellChanged() {
    refreshSet()
    const { pageKey } = kind.closes ?? {}
    if (pageKey) events.emit('billChanged', { id: job.bill.id, kind: { pageKey } })
  }

  async function submitScanResult(lines: CountedLine[]) {
    refusalReason.value = ''
    try {
      const billCode = await withLoading(t('loading', '加载中'), () => send(lines))
      tellChanged()
      const doneText =
        kind.submit.urlWhenSet && (await setting)
          ? t('pickedNotGone', '操作成功，还没有出库：请交给复核')
          : t('ReplenishmentSheet5', '操作成功')
      if (billCode) await dialogs.alert({ title: doneText, content: t('billMade', '已生成单据 {0}', billCode) })
      else toast(doneText)
      await stack.back()
    } catch (error) {
      showError(error)
      if (mayBeDone(error)) tellChanged()
      // A colleague may have booked goods meanwhile, or this submission was booked after all. Or the sign-in has run
      // out, which a socket doesn't say.
      await load(true)
      if (!mayBeDone(error)) refusalReason.value = reasonOf(error)
    }
  }

  /** Why nothing can be submitted now. */
  async function obstacle(lines: CountedLine[], closesAlone: boolean) {
    if (kind.isReview && (await setting) && job.counted.value !== job.total.value)
      return t('ReviewQtyMustEqualPickQty', '复核数量必须等于拣货数量')
    if (!lines.length && !closesAlone) return t('noDataYet', '暂无数据')
    const names = await withoutBatch(job)
    if (names) return t('batchesMissing', '请在扫描页选择批次：{0}', names)
    if (!kind.submit.needsPlace) return ''
    if (!kept.USER_INFO.get()?.groupId) return t('ParameterError', '参数错误')
    return warehouseOf(job.bill).stockId ? '' : t('PleaseSetDefaultWarehouseFirst', '请先设置默认仓库')
  }

  /** Nothing can be sent without a network, so the count stays open. */
  function refusesOffline() {
    if (!device.online) toast(t('offlineNotSent', '没有网络，还没有提交。可以继续扫描。'))
    return !device.online
  }

  async function complete() {
    if (refusesOffline()) return
    await job.catchUp()
    // An app that was killed may have shown pieces whose count it couldn't store any more.
    const left = await findUncountedCodes([job.codesName], countedScans)
    if (left) return toast(t('codesLeftToCount', '还有 {0} 个条码没有计入，请先打开扫描页', left.count))
    // Whatever the kind: what a submission books or closes can't be taken back, and a colleague may have changed the bill.
    await load(true)
    if (job.isOld.value) return toast(t('noHub', '没有连上服务器，还没有提交，请稍后再试'))
    const mayGo = job.note.submission !== 'done' && !job.doubts.value.length && job.isReady.value
    if (!mayGo) return
    // A colleague has closed the receipt. What was counted here has come all the same: the page says what becomes of it.
    if (kind.closes && job.counted.value && !job.total.value)
      return toast(t('countsRefused', '没有提交：{0}', t('nothingToScan', '单据已没有待扫描的商品。')))
    if (!(await askToTakeOut(job, t)) || !(await job.accepts(t('Submit', '提交'), t))) return
    // Pieces that were typed into the bill's own form are there already: only the missing ones keep the bill open.
    const closesAlone =
      !job.counted.value &&
      !!kind.closes &&
      (await withLoading(t('loading', '加载中'), () => kind.closes!.received(job.bill.id))) > 0
    if (job.counted.value <= 0 && !closesAlone) {
      return dialogs.alert(
        kind.isReview
          ? t('ReviewQtyIsZero', '当前复核数量为0')
          : `${t('CurrentScanQty', '当前扫描数量为')}:${job.counted.value}`,
      )
    }
    const lines = job.countedLines()
    const reason = await obstacle(lines, closesAlone)
    if (reason) return toast(reason)
    const question = {
      title: job.bill.between,
      content: submissionQuestion(job, t),
      confirmText: t('Submit', '提交'),
    }
    if (!(await dialogs.confirm(question))) return
    if (!refusesOffline()) await submitScanResult(lines)
  }

  // Until the user has answered, a second tap would book the same counts once more.
  return { submitting, refusalReason, handleScanComplete: () => alone(complete) }
}
