import { reactive, type MaybeRef } from 'vue'
import { dialogs, usePage } from '@/platform'
import { useBillTexts } from '../billTexts'
import type { Bill, BillHeader } from '../kind'

/** A bill's header on a page of its own: a copy that counts once it is confirmed. `BillMore` shows it. */
export function useHeaderCopy<H extends BillHeader>(header: H, isModifiable: MaybeRef<boolean>, answer: (header: H) => void) {
  const page = usePage()
  const t = useBillTexts()
  const form = reactive({ header, isModifiable, isModify: false }) as unknown as { header: H; isModifiable: boolean; isModify: boolean }

  page.onLeave(() => !form.isModify || dialogs.discard(t('dataNotSaved', '数据未保存,是否退出')))

  return {
    form, t,
    async confirm() {
      if (form.isModify) answer(form.header)
      form.isModify = false
      await page.stack.back()
    },
  }
}

/** Takes the confirmed copy into its bill, which may belong to another organisation now. */
export function takeHeader<H extends BillHeader>(bill: Bill<H>, edited: H) {
  Object.assign(bill.header, edited)
  bill.isModify = true
  void bill.getSystemParams()
}
