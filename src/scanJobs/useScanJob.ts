import { onScopeDispose } from 'vue'
import { showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { refreshSet } from '@/changes'
import { BlockedError, tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { kinds, type ScanKindName } from './kinds'
import { nameOf } from './lines'
import { createScanJob, type ScanJob } from './scanJob'

/** A job's page and its scan page share the same job. */
const sharedJobs = new Map<string, { job: ScanJob; pages: number }>()

function openJob(name: ScanKindName, { query }: ReturnType<typeof usePage>) {
  const kind = kinds[name]
  const id = query.number('id') || 0
  const found = sharedJobs.get(`${name}/${id}`)
  if (found) return found
  const job = createScanJob(kind, {
    id,
    code: query.text(kind.codeName),
    qty: query.number('qty') || 0,
    businessStatus: query.number('businessStatus') || 0,
    manualCode: query.text('manualCode'),
    remark: query.text('remark'),
    between: query.text('between'),
    checkTime: query.text('checkTime'),
    saleOuId: query.number('saleOuId') || 0,
    stockId: query.number('stockId') || 0,
    stockName: query.text('stockName'),
  })
  const entry = { job, pages: 0 }
  sharedJobs.set(`${name}/${id}`, entry)
  return entry
}

/** The job that the page was opened for. */
export function useScanJob(name: ScanKindName) {
  const t = useBillTexts()
  const page = usePage()
  const entry = openJob(name, page)
  const { job } = entry

  const askWhetherBooked = () =>
    dialogs.choose({
      title: t('wasItBooked', '上次提交的商品入账了吗？'),
      content: [
        // The goods of a receipt that a colleague has closed are no longer open, whether they have arrived or not.
        job.kind.closes
          ? t('submittedWithoutAnswer', '没有收到提交结果，也可能是别人扫描了同样的商品。请核对：')
          : t('offTheBill', '单据已减去这些。同事没有扫过同样的商品，就是已经入账：'),
        ...job.doubts.value
          .slice(0, 5)
          .map(({ line, sentQty, openQty }) =>
            t('openThen', '{0}：提交 {1}，来源数量 {2} → {3}', nameOf(line), sentQty, line.qty, openQty),
          ),
      ].join('\n'),
      confirmText: t('isBooked', '已经入账'),
      cancelText: t('isNotBooked', '没有入账'),
    })

  async function load(isFresh?: boolean) {
    try {
      await withLoading(t('loading', '加载中'), () => job.load(isFresh))
      if (!job.doubts.value.length) return
      const isBooked = await askWhetherBooked()
      // Going back decides nothing. The question comes again later.
      await (isBooked === undefined ? page.stack.back() : job.decide(isBooked))
    } catch (error) {
      if (job.failed.value) tellFailure(error)
      else showError(error)
    }
  }

  /** Old lines are reloaded as soon as there is a connection. */
  const renew = () => void (job.isOld.value && job.load().catch(showError))
  window.addEventListener('online', renew)
  page.onShow(renew)

  if (!entry.pages++) {
    if (job.bill.id) void load()
    else {
      job.failed.value = new BlockedError(['openFromScanList', '请从扫描单据列表打开'], 'back', 'list')
      toast(t('ParameterError', '参数错误'))
    }
  }
  onScopeDispose(() => {
    window.removeEventListener('online', renew)
    // The list shows the progress of each bill.
    if (job.takeChanged()) refreshSet()
    if (--entry.pages) return
    sharedJobs.delete(`${name}/${job.bill.id}`)
    job.close()
  })
  return { t, job, load }
}
