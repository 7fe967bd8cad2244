import { onScopeDispose } from 'vue'
import { showError } from '@/api'
import { refreshSet, useBillTexts } from '@/bills'
import { toast, usePage, withLoading } from '@/platform'
import { kinds, type ScanKindName } from './kinds'
import { createScanJob, type ScanJob } from './scanJob'

/** A job's page and the one where it is scanned have the same job in hand. */
const open = new Map<string, { job: ScanJob; pages: number }>()

function openJob(name: ScanKindName) {
  const { query } = usePage()
  const kind = kinds[name]
  const id = query.number('id') || 0
  const found = open.get(`${name}/${id}`)
  if (found) return found
  const job = createScanJob(kind, {
    id, code: query.text(kind.codeName), qty: query.number('qty') || 0, businessStatus: query.number('businessStatus') || 0,
    manualCode: query.text('manualCode'), remark: query.text('remark'), checkTime: query.text('checkTime'), saleOuId: query.number('saleOuId') || 0, stockId: query.number('stockId') || 0,
  })
  const entry = { job, pages: 0 }
  open.set(`${name}/${id}`, entry)
  return entry
}

/** The job that the page was opened for. */
export function useScanJob(name: ScanKindName) {
  const t = useBillTexts()
  const entry = openJob(name)
  const { job } = entry

  async function load(isFresh?: boolean) {
    try {
      await withLoading(t('loading', '加载中'), () => job.load(isFresh))
    } catch (error) {
      showError(error)
    }
  }

  if (!entry.pages++) {
    if (job.bill.id) void load()
    else toast(t('ParameterError', '参数错误'))
  }
  onScopeDispose(() => {
    // The list says how far each bill has come.
    if (job.takeChanged()) refreshSet()
    if (--entry.pages) return
    open.delete(`${name}/${job.bill.id}`)
    job.close()
  })
  return { t, job, load }
}
