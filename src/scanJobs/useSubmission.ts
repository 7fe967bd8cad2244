import { ref } from 'vue'
import { call, isUnanswered, ServerError, showError } from '@/api'
import { refreshSet, useBillTexts } from '@/bills'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { nameOf } from './lines'
import type { ScanJob } from './scanJob'

interface Result {
  isSuccess?: boolean
  result?: string
  billCode?: string
}

/** Names so many lines; the others are only counted. */
const named = 5

/** The counts become a bill. */
export function useSubmission(job: ScanJob, load: () => Promise<void>) {
  const t = useBillTexts()
  const { stack } = usePage()
  const submitting = ref(false)

  /** What isn't there, in words: a colleague may have it. */
  function missing() {
    const lines = job.lines.value.filter((line) => job.countOf(line) < job.wantedOf(line))
    const names = lines.slice(0, named).map((line) => `${nameOf(line)} ×${job.wantedOf(line) - job.countOf(line)}`)
    return [...names, ...(lines.length > named ? [t('andMoreLines', '等 {0} 种', lines.length)] : [])].join('\n')
  }

  function question() {
    const gap = job.kind.closes && job.counted.value < job.total.value
    return [
      ...(job.note.submission === 'sent' ? [t('sentBefore', '上次提交没有收到结果，可能已经入账。请先核对来源数量。')] : []),
      `${t('SourceQtyIs', '来源数量为')}:${job.total.value}`,
      `${t('scanQtyText', '扫描数量为')}:${job.counted.value}`,
      ...(gap ? [`${t('closesWithout', '提交后单据关闭，下列商品不能再收：')}\n${missing()}`] : []),
      t('WhetherToSubmit', '是否提交'),
    ].join('\n')
  }

  async function send() {
    const { service, url, body } = job.kind.submit
    const lines = job.countedLines()
    await job.flush()
    // From here on nobody knows, until there is an answer.
    await job.submitted('sent')
    try {
      const answer = await call.post<Result | Result[] | null>(service, url, body(job.bill, lines))
      const result = [answer].flat()[0]
      if (result?.isSuccess === false) throw new ServerError(result.result || t('OperationFailed', '操作失败'))
      const billCode = result?.billCode || result?.result || ''
      await job.submitted('done', billCode)
      return billCode
    } catch (error) {
      if (!isUnanswered(error)) await job.submitted('')
      throw error
    }
  }

  async function submitScanResult() {
    submitting.value = true
    try {
      const billCode = await withLoading(t('loading', '加载中'), send)
      refreshSet()
      await dialogs.alert({ title: t('ReplenishmentSheet5', '操作成功'), content: t('billMade', '已生成单据 {0}', billCode) })
      await stack.back()
    } catch (error) {
      showError(error)
      // A colleague may have booked meanwhile, or the counts themselves.
      await load()
    } finally {
      submitting.value = false
    }
  }

  return {
    submitting,
    async handleScanComplete() {
      if (submitting.value) return
      if (job.counted.value <= 0) return dialogs.alert(`${t('CurrentScanQty', '当前扫描数量为')}:${job.counted.value}`)
      if (!job.countedLines().length) return toast(t('noDataYet', '暂无数据'))
      if (await dialogs.confirm({ content: question(), confirmText: t('Submit', '提交') })) await submitScanResult()
    },
  }
}
