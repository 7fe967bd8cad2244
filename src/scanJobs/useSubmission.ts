import { ref } from 'vue'
import { call, GET_SYSTEM_PARAMS, ServerError, showError } from '@/api'
import { useBillTexts } from '@/bills'
import { isOpen, refreshSet } from '@/changes'
import { device, dialogs, toast, usePage, withLoading } from '@/platform'
import { kept } from '@/store'
import { listenToHub, type Result } from './hub'
import type { CountedLine } from './kind'
import { nameOf, piecesOf } from './lines'
import { warehouseOf } from './place'
import type { ScanJob } from './scanJob'

/** Names so many lines; the others are only counted. */
const named = 5

/** The counts become a bill. */
export function useSubmission(job: ScanJob, load: (isFresh?: boolean) => Promise<void>) {
  const { kind } = job
  const t = useBillTexts()
  const { stack } = usePage()
  const submitting = ref(false)
  /** Why the counts were refused: it may name a piece. */
  const blamed = ref('')

  /** Where the setting can't be learnt, it is off. */
  async function readSetting() {
    if (!kind.setting) return false
    const found = await GET_SYSTEM_PARAMS({ ouId: Number(kept.ouId.get()) || 0 }).catch(() => undefined)
    return found?.[kind.setting] === '1'
  }
  const setting = readSetting()

  /** What isn't there, in words: a colleague may have it. */
  function missing() {
    const lines = job.lines.value.filter((line) => job.countOf(line) < job.wantedOf(line))
    const names = lines.slice(0, named).map((line) => `${nameOf(line)} ×${job.wantedOf(line) - job.countOf(line)}`)
    return [...names, ...(lines.length > named ? [t('andMoreLines', '等 {0} 种', lines.length)] : [])].join('\n')
  }

  /** The bill may have lost goods that lie in the box already. Each is named, since each has to be found. */
  async function hasTakenOut() {
    const excess = job.excess()
    if (!excess.length) return true
    const names = excess.map((line) => `${nameOf(line)} ×${job.countOf(line) - job.wantedOf(line)}`)
    const isOut = await dialogs.confirm({
      title: t('billHasChanged', '单据已变更'),
      content: `${t('takeOut', '下列商品多出，请取出：')}\n${names.join('\n')}`,
      confirmText: t('isTakenOut', '已经取出'),
      cancelText: t('goBack', '返回'),
    })
    if (!isOut) return false
    await job.takeOutExcess()
    if (job.excess().length) toast(t('scanPieceOut', '请扫描要减去的那一件的唯一码'))
    return !job.excess().length
  }

  function question() {
    const { counted, total, note } = job
    const ofBill = piecesOf(job.lines.value)
    const pieces = kind.isReview
      ? [`${t('PickQtyIs', '拣货数量为')}:${total.value}`, `${t('reviewQtyText', '复核数量为')}:${counted.value}`]
      : [`${t('scanQtyText', '扫描数量为')}:${counted.value}`]
    return [
      ...(note.submission === 'sent'
        ? [
            t(
              'sentBefore',
              '上次提交没有收到结果，可能已经入账：提交前来源数量 {0}，现在 {1}。',
              job.openBefore.value,
              ofBill,
            ),
          ]
        : []),
      `${t('SourceQtyIs', '来源数量为')}:${ofBill}`,
      ...pieces,
      ...(kind.closes && counted.value < total.value
        ? [`${t('closesWithout', '提交后单据关闭，下列商品不能再收：')}\n${missing()}`]
        : []),
      t('WhetherToSubmit', '是否提交'),
    ].join('\n')
  }

  /** A refusal may come as an answer. */
  function checked(answer: Result | Result[] | null): Result {
    const result = [answer].flat()[0] ?? {}
    if (result.isSuccess === false) throw new ServerError(result.result || t('OperationFailed', '操作失败'))
    return result
  }

  async function listen() {
    try {
      return await listenToHub()
    } catch (error) {
      console.error(error)
      throw new ServerError(t('noHub', '没有连上服务器，还没有提交，请稍后再试'))
    }
  }

  async function send(lines: CountedLine[]) {
    const { service, url, urlWhenSet, body } = kind.submit
    const context = { t, groupId: kept.USER_INFO.get()?.groupId ?? 0, stockId: warehouseOf(job.bill).stockId }
    const isSet = await setting
    await job.flush()
    const hub = kind.isLong ? await listen() : undefined
    try {
      // From here on nobody knows, until there is an answer.
      await job.submitted('sent')
      const answer = call
        .post<Result | Result[] | null>(service, (isSet && urlWhenSet) || url, body(job.bill, lines, context))
        .then(checked)
      // The end of the work may be known before its beginning is confirmed, or without that.
      const refused = (error: unknown) => {
        if (!isOpen(error) || !device.online) throw error
      }
      const result = checked(
        await (hub ? Promise.race([hub.result, answer.then(() => {}, refused).then(() => hub.result)]) : answer),
      )
      const billCode = result.billCode || result.result || ''
      // What can't be noted is asked about the next time.
      await job.submitted('done', billCode).catch(console.error)
      return billCode
    } catch (error) {
      if (!isOpen(error)) await job.submitted('')
      throw error
    } finally {
      hub?.close()
    }
  }

  async function submitScanResult(lines: CountedLine[]) {
    submitting.value = true
    blamed.value = ''
    try {
      const billCode = await withLoading(t('loading', '加载中'), () => send(lines))
      refreshSet()
      const done = t('ReplenishmentSheet5', '操作成功')
      if (billCode) await dialogs.alert({ title: done, content: t('billMade', '已生成单据 {0}', billCode) })
      else toast(done)
      await stack.back()
    } catch (error) {
      showError(error)
      // A colleague may have booked meanwhile, or the counts themselves; or the sign-in has run out, which a socket doesn't say.
      await load(true)
      blamed.value = (error as Error).message
    } finally {
      submitting.value = false
    }
  }

  /** The back end books no piece whose batch it doesn't know, and refuses the others with it. */
  async function withoutBatch() {
    const { hasBatches } = await job.codeRules().catch(() => ({ hasBatches: false }))
    const lines = job.lines.value.filter(
      (line) => hasBatches && line.lotMgt && job.partsOf(line).some((part) => !part.batchNo),
    )
    return lines.slice(0, named).map(nameOf).join('、')
  }

  /** Why nothing can be submitted now. */
  async function obstacle(lines: CountedLine[]) {
    if (kind.isReview && (await setting) && job.counted.value !== job.total.value)
      return t('ReviewQtyMustEqualPickQty', '复核数量必须等于拣货数量')
    if (!lines.length) return t('noDataYet', '暂无数据')
    const names = await withoutBatch()
    if (names) return t('batchesMissing', '请在扫描页选择批次：{0}', names)
    if (!kind.submit.needsPlace) return ''
    if (!kept.USER_INFO.get()?.groupId) return t('ParameterError', '参数错误')
    return warehouseOf(job.bill).stockId ? '' : t('PleaseSetDefaultWarehouseFirst', '请先设置默认仓库')
  }

  /** Nothing can leave the device: the count stays open. */
  function isOffline() {
    if (!device.online) toast(t('offlineNotSent', '没有网络，还没有提交。可以继续扫描。'))
    return !device.online
  }

  return {
    submitting,
    blamed,
    async handleScanComplete() {
      if (submitting.value) return
      if (isOffline()) return
      try {
        await job.catchUp()
      } catch (error) {
        return showError(error)
      }
      // By now it may be known what became of the counts, or the bill has lost goods that are not to leave with the others.
      if (job.note.submission === 'sent' || kind.goesOut) await load()
      if (job.note.submission === 'done' || !job.isReady.value || !(await hasTakenOut())) return
      if (job.counted.value <= 0) {
        return dialogs.alert(
          kind.isReview
            ? t('ReviewQtyIsZero', '当前复核数量为0')
            : `${t('CurrentScanQty', '当前扫描数量为')}:${job.counted.value}`,
        )
      }
      const lines = job.countedLines()
      const reason = await obstacle(lines)
      if (reason) return toast(reason)
      if (!(await dialogs.confirm({ content: question(), confirmText: t('Submit', '提交') }))) return
      if (!isOffline()) await submitScanResult(lines)
    },
  }
}
