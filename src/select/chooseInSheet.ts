import { createApp, h, watch } from 'vue'
import { ChoiceSheet } from '@/components'
import { pages } from '@/platform'

/**
 * Lets the user choose one of a few; undefined when the sheet is closed, or another page opens above it. With a text for
 * "none", the user can also clear the choice: that returns -1.
 */
export function chooseInSheet(
  title: string,
  choices: { name: string; note?: string }[],
  chosenIndex?: number,
  noneText?: string,
) {
  return new Promise<number | undefined>((resolve) => {
    const rows = choices.map((choice, id) => ({ id, ...choice }))
    const sheet = createApp(() =>
      h(
        ChoiceSheet<number>,
        { open: true, title, rows, chosen: chosenIndex, onChoose: end, 'onUpdate:open': () => end() },
        noneText ? { foot: () => h('button', { type: 'button', class: 'btn', onClick: () => end(-1) }, noneText) } : {},
      ),
    )
    const stopWatching = watch(
      () => pages.current(),
      () => end(),
    )
    function end(choice?: number) {
      stopWatching()
      sheet.unmount()
      resolve(choice)
    }
    sheet.mount(document.createElement('div'))
  })
}
