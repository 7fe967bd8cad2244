import { showError } from '@/api'
import { mayBeDone, refreshSet } from '@/changes'
import { usePage, withLoading } from '@/platform'
import { useRecordTexts } from '@/records'
import { chainDocuments, type ChainDocument } from './gateway'

interface Reviewed {
  id: { value: number }
  form: { record: { status: number }; isChanged: boolean }
  refresh: () => Promise<void>
}

/**
 * The steps of a document's review; each is sent to its service under `path`. After a success the page closes; after a refusal,
 * or without an answer, it shows the document's present state.
 */
export function useChainSteps(document: ChainDocument, path: string, { id, form, refresh }: Reviewed) {
  const { stack, isShown } = usePage()
  const t = useRecordTexts()
  const gateway = chainDocuments(document)

  /** `reached` is the status after the step. If there was no answer, this status shows whether the step was done. */
  return async function step(
    name: string,
    fields: object = {},
    billCode: string | number = String(id.value),
    reached?: number,
  ) {
    try {
      await withLoading(t('loading', '加载中'), () => gateway.post(`${path}/${name}`, { billCode, ...fields }))
    } catch (error) {
      showError(error)
      refreshSet()
      await refresh()
      if (!mayBeDone(error) || reached === undefined || form.record.status !== reached) return false
    }
    refreshSet()
    form.isChanged = false
    // If the user has left the page meanwhile, nothing needs to close.
    if (isShown.value) await stack.back()
    return true
  }
}
