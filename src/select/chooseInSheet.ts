import { createApp, h, watch } from 'vue'
import { ChoiceSheet } from '@/components'
import { pages } from '@/platform'

/** Lets the user choose one of a few names; undefined when he closes the sheet, or another page comes above it. */
export function chooseInSheet(title: string, names: string[], chosen?: number) {
  return new Promise<number | undefined>((resolve) => {
    const rows = names.map((name, id) => ({ id, name }))
    const sheet = createApp(() =>
      h(ChoiceSheet<number>, { open: true, title, rows, chosen, onChoose: end, 'onUpdate:open': () => end() }),
    )
    const forget = watch(
      () => pages.current(),
      () => end(),
    )
    function end(choice?: number) {
      forget()
      sheet.unmount()
      resolve(choice)
    }
    sheet.mount(document.createElement('div'))
  })
}
