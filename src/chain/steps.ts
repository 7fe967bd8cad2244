import { showError } from '@/api'
import { isOpen, refreshSet } from '@/changes'
import { usePage, withLoading } from '@/platform'
import { useRecordTexts } from '@/records'
import { chainDocuments, type ChainDocument } from '.'

interface Reviewed {
  id: { value: number }
  form: { record: { status: number }; isChanged: boolean }
  refresh: () => Promise<void>
}

/**
 * The steps of a document's review, each told to its service under `path`. Where one is taken its page closes; after a
 * refusal, or without an answer, the page shows how the document stands by now.
 */
export function useChainSteps(document: ChainDocument, path: string, { id, form, refresh }: Reviewed) {
  const { stack, shown } = usePage()
  const t = useRecordTexts()
  const gateway = chainDocuments(document)

  /** `reached` is the status to which the step leads: it tells whether one without an answer was taken. */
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
      if (!isOpen(error) || reached === undefined || form.record.status !== reached) return false
    }
    refreshSet()
    form.isChanged = false
    // Whoever has left it meanwhile stays where he is.
    if (shown.value) await stack.back()
    return true
  }
}
