import { computed } from 'vue'
import { call, showError } from '@/api'
import { isWithMaker } from '@/bills/review'
import { refreshSet } from '@/changes'
import { dialogs, toast, withLoading } from '@/platform'
import { useRecord } from '@/records'
import { useStoreTexts } from '../texts'
import { applicationRecord, type Application, type ApplicationKind } from './application'

/**
 * The page of an application, which is saved first and then sent. A returned application is corrected first, and sent
 * again possibly days later.
 */
export function useApplication<R extends Application>(kind: ApplicationKind<R>) {
  const t = useStoreTexts()
  const record: ReturnType<typeof useRecord<R>> = useRecord<R>({
    ...applicationRecord(kind),
    t,
    isEditable: ({ status }) => isWithMaker(Number(status ?? 0)),
  })
  const { form, id, state, load } = record
  const maySend = computed(() => !!id.value && state.value === 'ready' && form.isEditable && !form.isChanged)

  return {
    t,
    form,
    id,
    state,
    load,
    maySend,
    save: () => record.save({ always: kind.checksUntouched && !id.value }),
    async send() {
      if (!maySend.value) return
      const isSure = await dialogs.confirm({
        title: `${t(...kind.title)} ${kind.nameOf(form.record)}`,
        content: t('sureSend', '提交后不能修改，确定提交吗？'),
      })
      if (!isSure) return
      if (!(await record.accepts(t('Submit', '提交')))) return
      try {
        const { ouId, billCode } = form.record
        const { succeeded, message } = await withLoading(t('loading', '加载中'), () =>
          call.post<{ succeeded: boolean; message?: string }>('storeterminal', `${kind.service}/Send`, {
            ouId,
            id: id.value,
            billCode,
            moduleUrl: kind.moduleUrl,
          }),
        )
        toast(succeeded ? t('TJCG', '提交成功') : message || t('operationFailed', '操作失败'))
      } catch (error) {
        showError(error)
      }
      refreshSet()
      // If no answer came, the application may have been sent nevertheless, or by a colleague.
      await record.refresh()
    },
  }
}
