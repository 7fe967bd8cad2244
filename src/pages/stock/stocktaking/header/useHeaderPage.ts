import { reactive } from 'vue'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
import { patch } from '@/common'
import { usePage } from '@/platform'
import { newHeader, type OrderHeader } from '@/stocktaking'
import { useScope } from '@/store'
import { setMainDataStorage, setMainDataBack } from './kept'
import { useHeaderFields } from './useHeaderFields'

/** An order's header, as a copy that takes effect once it is confirmed. */
export function useHeaderPage() {
  const page = usePage()
  const t = useBillTexts()
  const scope = useScope()
  // `get` and not `take`: after a reload the page shows the same again.
  const header: OrderHeader = setMainDataStorage.get() ?? newHeader()
  const form = reactive({
    header,
    isModifiable: page.query.flag('isOpen'),
    isModify: false,
  })

  const typed = useTyped({
    about: () => String(header.id),
    held: () => (form.isModify ? form.header : undefined),
    t,
  })
  void typed.resume().then((typedHeader) => typedHeader && patch(form, { header: typedHeader, isModify: true }))

  const fields = useHeaderFields(form, {
    t,
    scope,
    dates: { daysAhead: 0, emptiesRefused: true },
  })

  return {
    form,
    fields,
    async confirm() {
      // The order's page doesn't show these fields: there nobody would find the missing one.
      if (form.isModify && !fields.paramsChecker()) return
      if (form.isModify) setMainDataBack.set(form.header)
      form.isModify = false
      await page.stack.back()
    },
  }
}
