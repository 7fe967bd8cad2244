import type { SelectRequest, SelectRow } from '@/components'
import { usePage, withLoading } from '@/platform'
import type { BillHeader, HeaderForm } from '../kind'

/** A header field whose value is picked on the select page. */
export interface Choice {
  isLocked?: () => boolean
  request: () => SelectRequest
  /** Takes the picked record; false refuses it, and has told the user. */
  take: (row: SelectRow) => void | boolean | Promise<void | boolean>
}

/** The picked fields of a header, by the key under which they ask. */
export function useChoices<H extends BillHeader, K extends string>(form: HeaderForm<H>, choices: Record<K, Choice>) {
  const { onShow, openWith, takeAnswers } = usePage()
  const isLocked = (field: K) => !form.isModifiable || !!choices[field].isLocked?.()

  onShow(() =>
    takeAnswers({
      async selectResult({ key, data }) {
        // Addresses and parameters follow from a choice: nothing is confirmed or saved before they have come.
        const isTaken = await withLoading('加载中', async () => choices[key as K]?.take(data as SelectRow))
        if (isTaken !== false) form.isModify = true
      },
    }),
  )
  return {
    isLocked,
    goSelect(field: K) {
      if (!isLocked(field)) return openWith({ selectSetting: choices[field].request() }, '/pages/inv/select/select')
    },
  }
}
