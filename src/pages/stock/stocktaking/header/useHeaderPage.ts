import { reactive } from 'vue'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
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
  void typed.resume().then((typedHeader) => typedHeader && Object.assign(form, { header: typedHeader, isModify: true }))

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
