import { computed, reactive, ref, watch } from 'vue'
import { GET_SYSTEM_PARAM, type Parameters } from '@/api'
import { Sys0084Control } from '@/bills/review'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
import { usePage } from '@/platform'
import { newHeader, type OrderHeader } from '@/stocktaking'
import { useScope } from '@/store'
import { setMainDataStorage, setMainDataBack } from './kept'
import { useHeaderFields } from './useHeaderFields'

/** An order's header as a copy, which counts once it is confirmed. */
export function useHeaderPage() {
  const page = usePage()
  const t = useBillTexts()
  const scope = useScope()
  const systemParams = ref<Parameters>({})
  // Read, not taken: after a reload the page shows the same again.
  const header: OrderHeader = setMainDataStorage.get() ?? newHeader()
  const form = reactive({
    header,
    isModifiable: computed((): boolean => {
      const { firstCheckStatus, createrId } = form.header
      return (
        firstCheckStatus === '' ||
        ([0, 3].includes(firstCheckStatus) && Sys0084Control(systemParams.value.Sys0084, scope, createrId))
      )
    }),
    isModify: false,
  })

  watch(
    () => form.header.ouId,
    async (ouId) => {
      if (ouId) Object.assign(systemParams.value, await GET_SYSTEM_PARAM({ ouId }).catch(() => ({})))
    },
    { immediate: true },
  )

  const typed = useTyped({
    about: () => String(header.id),
    held: () => (form.isModify ? form.header : undefined),
    t,
  })
  void typed.resume().then((left) => left && Object.assign(form, { header: left, isModify: true }))

  return {
    form,
    fields: useHeaderFields(form, {
      t,
      scope,
      dates: { daysAhead: 0, emptiesRefused: true },
    }),
    async confirm() {
      if (form.isModify) setMainDataBack.set(form.header)
      form.isModify = false
      await page.stack.back()
    },
  }
}
