import { watch } from 'vue'
import { openDialogs } from '@/platform/feedback/dialogs'
import { layers } from '@/platform/pages/layers'
import type { KeyReader } from './keyReader'
import type { ScanSource } from './scanQueue'
import { restSound, wakeSound } from './sounds'

/** A page that takes codes now. */
export interface Receiver {
  /** An input nobody sees: while it has the focus, a scanner's keys land in no other field. */
  anchor: HTMLInputElement
  keys: KeyReader
  locksFocus: boolean
  take: (code: string, source: ScanSource, timestamp?: number) => void
}

/**
 * The pages that can be seen and take codes; on a tablet there may be two. A code goes to one of them only,
 * the last, which is the one that was opened or touched last.
 */
const receivers: Receiver[] = []
const inHand = () => receivers[receivers.length - 1] as Receiver | undefined

export function connect(receiver: Receiver) {
  disconnect(receiver)
  receivers.push(receiver)
  listen()
  wakeSound()
  keepFocus()
}

export function disconnect(receiver: Receiver) {
  const index = receivers.indexOf(receiver)
  if (index < 0) return
  receivers.splice(index, 1)
  if (!receivers.length) restSound()
}

/** Hands a code to the page that the user works on. */
export const receive = (code: string, source: ScanSource) => inHand()?.take(code, source)

/** Somebody types here, or could. */
const isField = (element: Element) =>
  element.matches('textarea, select, iframe, [contenteditable], input:not([type="checkbox"]):not([type="radio"]):not(.scan-anchor)')

/**
 * Gives the focus back to the anchor once a dialog, a search or a button is done with it: without it the text
 * of hidden keys would be lost. Somebody who types, or walks through the page by keyboard, keeps his place.
 */
function keepFocus() {
  setTimeout(() => {
    const receiver = inHand()
    const now = document.activeElement ?? document.body
    const isFree = now === document.body || now.matches('.scan-anchor') || !(isField(now) || now.matches(':focus-visible'))
    if (!receiver?.locksFocus || now === receiver.anchor || openDialogs.length || !isFree) return
    receiver.anchor.focus({ preventScroll: true })
  })
}

/** Keys pressed in a visible field belong to it; all others may come from a scanner. */
const readerFor = ({ target }: Event) => (isField(target as Element) ? undefined : inHand())

function keyDown(event: KeyboardEvent) {
  const receiver = readerFor(event)
  const inBurst = receiver?.keys.press(event)
  const intoAnchor = event.target === receiver?.anchor && event.key.length === 1 && !event.ctrlKey && !event.metaKey
  if (!inBurst && !intoAnchor) return
  event.preventDefault()
  if (inBurst) event.stopPropagation()
}

/** In a split view the pane that is touched takes the next codes. */
function touched({ target }: Event) {
  if (receivers.length) wakeSound()
  for (let page = (target as Element).closest('.page'); page; page = page.parentElement?.closest('.page') ?? null) {
    const receiver = receivers.find(({ anchor }) => anchor.parentElement === page)
    if (receiver) return receiver === inHand() ? undefined : connect(receiver)
  }
}

let listening = false
function listen() {
  if (listening) return
  listening = true
  document.addEventListener('keydown', keyDown, true)
  document.addEventListener('keyup', (event) => readerFor(event)?.keys.release(event), true)
  document.addEventListener('pointerdown', touched, true)
  document.addEventListener('focusin', keepFocus)
  document.addEventListener('focusout', keepFocus)
  watch([() => layers.length, () => openDialogs.length], keepFocus, { flush: 'post' })
}
