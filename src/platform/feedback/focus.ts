import type { ObjectDirective } from 'vue'

interface Panel {
  element: HTMLElement
  /** The element that had the focus before the panel, and gets it back. */
  focusBefore: Element | null
  shown: boolean
}

/** The sheets and dialogs above the pages. The last one that is shown has the focus. */
const panels: Panel[] = []
const panelOf = (element: HTMLElement) => panels.find((panel) => panel.element === element)
const shownPanels = () => panels.filter(({ shown }) => shown)
const top = () => shownPanels().pop()?.element
/** How many sheets and dialogs are open above the pages. */
export const countPanels = () => shownPanels().length

/** Whether a sheet or dialog has the focus, and not the page behind it. */
export const isFocusHeld = () => top() !== undefined

/** Focuses the panel itself, never a button: a scanner ends each code with Enter, which would press it. */
function takeFocus() {
  const panel = top()
  if (panel && !panel.contains(document.activeElement)) panel.focus({ preventScroll: true })
}
/** Delayed, since a sheet that is closing may already have moved the focus itself. */
const keepFocus = () => void setTimeout(takeFocus)

let listening = false
function listen() {
  if (listening) return
  listening = true
  document.addEventListener('focusin', keepFocus)
  document.addEventListener('focusout', keepFocus)
}

/**
 * For a panel above the pages, with `tabindex="-1"`. The panel takes the focus unless one of its fields has it, keeps
 * it while open, and returns it when it closes. Set to false while another page covers the panel.
 */
export const vHoldsFocus: ObjectDirective<HTMLElement, boolean | undefined> = {
  beforeMount(element, { value = true }) {
    panels.push({ element, focusBefore: document.activeElement, shown: value })
    listen()
  },
  mounted: takeFocus,
  updated(element, { value = true }) {
    const panel = panelOf(element)
    if (!panel || panel.shown === value) return
    panel.shown = value
    takeFocus()
  },
  unmounted(element) {
    const panel = panelOf(element)
    if (!panel) return
    panels.splice(panels.indexOf(panel), 1)
    const now = document.activeElement
    const isFree = !now || now === document.body || element.contains(now)
    if (isFree) (panel.focusBefore as HTMLElement | null)?.focus?.({ preventScroll: true })
    takeFocus()
  },
}
