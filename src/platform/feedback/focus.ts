import type { ObjectDirective } from 'vue'

interface Panel {
  element: HTMLElement
  /** What had the focus before, and gets it back. */
  before: Element | null
  shown: boolean
}

/** What stands above the pages. The last one that is shown has the focus. */
const panels: Panel[] = []
const panelOf = (element: HTMLElement) => panels.find((panel) => panel.element === element)
const shownPanels = () => panels.filter(({ shown }) => shown)
const top = () => shownPanels().pop()?.element
/** How many sheets and questions stand above the pages. */
export const countPanels = () => shownPanels().length

/** The focus belongs to a sheet or a question now, and not to the page behind it. */
export const isFocusHeld = () => top() !== undefined

/** The panel itself takes the focus, never a button: a scanner ends each code with Enter, which would press it. */
function takeFocus() {
  const panel = top()
  if (panel && !panel.contains(document.activeElement)) panel.focus({ preventScroll: true })
}
/** Later: a sheet that is closing may have sent the focus where it belongs. */
const keepFocus = () => void setTimeout(takeFocus)

let listening = false
function listen() {
  if (listening) return
  listening = true
  document.addEventListener('focusin', keepFocus)
  document.addEventListener('focusout', keepFocus)
}

/**
 * For a panel above the pages, with `tabindex="-1"`: it takes the focus, unless a field in it has it already, keeps it
 * and gives it back. False while another page covers it.
 */
export const vHoldsFocus: ObjectDirective<HTMLElement, boolean | undefined> = {
  beforeMount(element, { value = true }) {
    panels.push({ element, before: document.activeElement, shown: value })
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
    if (isFree) (panel.before as HTMLElement | null)?.focus?.({ preventScroll: true })
    takeFocus()
  },
}
