import { shallowReactive, watch } from 'vue'
import { typedAt } from '@/components'
import { openDialogs } from '@/platform/feedback/dialogs'
import { isFocusHeld } from '@/platform/feedback/focus'
import { toast } from '@/platform/feedback/toast'
import { layers } from '@/platform/pages/layers'
import { KeyReader, keyOf } from './keyReader'
import { answerScan } from './scanFeedback'
import type { ScanSource } from './keys'
import { restSound, wakeSound } from './sounds'

/** A page that can receive codes now. */
export interface Receiver {
  /** An invisible input: while it has the focus, a scanner's keys reach no other field. */
  anchor: HTMLInputElement
  keys: KeyReader
  locksFocus: boolean
  take: (code: string, source: ScanSource, timestamp?: number) => void
}

/**
 * The visible pages that can receive codes; on a tablet there may be two. A code goes only to the last one, which was opened or
 * touched last.
 */
const receivers = shallowReactive<Receiver[]>([])
const currentReceiver = () => receivers[receivers.length - 1] as Receiver | undefined

/** Whether any page would receive a code now. */
export const takesCodes = () => receivers.length > 0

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

/**
 * Passes a code to the page that the user is working on. If no page receives it, an error sound plays, because the
 * handheld itself has already beeped for a successful scan.
 */
export function receive(code: string, source: ScanSource) {
  const receiver = currentReceiver()
  if (!receiver) return refuse()
  // Completes the number that is being edited, as a scanner's Enter would. Otherwise it would later overwrite the
  // quantity that this code changes.
  const field = document.activeElement
  if (field && isQuantity(field) && !isFocusHeld()) (field as HTMLElement).blur()
  receiver.take(code, source)
}

/** Whether the element is a field that can be typed into. */
const isField = (element: Element) =>
  element.matches(
    'textarea, select, iframe, [contenteditable], input:not([type="checkbox"]):not([type="radio"]):not(.scan-anchor)',
  )

/** Whether the user moves through the page by keyboard. A scanner's keys don't count, unlike for `:focus-visible`. */
let movesByKey = false
/** The element from which the invisible input took the focus: keyboard navigation continues from there. */
let focusedBefore: HTMLElement | undefined

/**
 * Returns the focus to the invisible input after a dialog, a search or a button. Otherwise codes would be lost whose
 * keys are hidden by an input method. It doesn't take the focus from users who type or move through the page by
 * keyboard.
 */
function keepFocus() {
  setTimeout(() => {
    const receiver = currentReceiver()
    const activeElement = document.activeElement ?? document.body
    const isFree = activeElement.matches('body, .page, .scan-anchor') || !(isField(activeElement) || movesByKey)
    if (!receiver?.locksFocus || activeElement === receiver.anchor || isFocusHeld() || !isFree) return
    if (!activeElement.matches('body, .page, .scan-anchor')) focusedBefore = activeElement as HTMLElement
    receiver.anchor.focus({ preventScroll: true })
  })
}

/** A field for a quantity. It restores its number when a scanner types into it, and the code must not be lost. */
const isQuantity = (element: Element) => element.matches('[inputmode="numeric"], [inputmode="decimal"]')

/** Tells the user that no page receives codes here. */
function refuse() {
  toast('这里不能扫码', { position: 'bottom' })
  answerScan('error')
}
/** Ignores the "00" key of a keypad, which types as fast as a scanner. */
const refuseCode = (code: string) => code.length > 2 && refuse()
/** Reads keys where no page receives codes, so that a scanner's Enter doesn't press the button that was tapped last. */
const nobody = {
  anchor: undefined,
  keys: new KeyReader({ value: '' }, { splitThreshold: 40, bufferTimeout: 500, code: refuseCode, unfinished: refuse }),
}

/** Finds who reads the keys. Keys in a visible field belong to that field; all others may come from a scanner. */
function readerFor({ target }: Event) {
  if (!(target instanceof Element && isField(target))) return currentReceiver() ?? nobody
  if (!isQuantity(target)) return undefined
  // The quantity of goods restores its number also where no page receives codes: the user must hear that the piece isn't counted.
  return currentReceiver() ?? (target.closest('.stepper, .sku-cell') ? nobody : undefined)
}

/** The field that was typed into since it got the focus or was submitted. */
let typedInto: EventTarget | null = null
/** Whether somebody is typing into the field that has the focus, and hasn't only tapped it. */
export const isTyping = () => !!typedInto && typedInto === document.activeElement

/**
 * Submits a search field of the page when a scanner ends its code with Tab instead of Enter. Otherwise the code would
 * just stay in the field.
 */
function sendsField({ key, shiftKey, target }: KeyboardEvent) {
  const field = key === 'Tab' && !shiftKey && target === typedInto ? (target as HTMLInputElement | null) : null
  if (!field?.value || !field.form || !currentReceiver()?.anchor.parentElement?.contains(field)) return false
  typedInto = null
  field.form.requestSubmit()
  return true
}

/** Keys that an input method hides are only visible in the text that they produce. */
let keyHidden = false

function keyDown(event: KeyboardEvent) {
  const receiver = readerFor(event)
  if (!receiver && sendsField(event)) return event.preventDefault()
  const inBurst = receiver?.keys.press(event)
  if (event.key === 'Tab' && !inBurst) {
    movesByKey = true
    if (event.target === receiver?.anchor) focusedBefore?.focus({ preventScroll: true })
  }
  if (event.target instanceof Element && isQuantity(event.target)) {
    const key = keyOf(event)
    keyHidden = key === 'Unidentified' || key === 'Process'
    if (!inBurst || key.length === 1 || receiver === nobody) return
    // The code is complete: return the focus.
    ;(event.target as HTMLElement).blur()
  }
  const intoAnchor = event.target === receiver?.anchor && event.key.length === 1 && !event.ctrlKey && !event.metaKey
  if (!inBurst && !intoAnchor) return
  event.preventDefault()
  if (inBurst) event.stopPropagation()
}

function typed(event: Event) {
  const { data, target } = event as InputEvent
  typedInto = target
  if (!keyHidden || !data || !isQuantity(target as Element)) return
  for (const key of data) {
    currentReceiver()?.keys.press({
      key,
      timeStamp: typedAt(event),
      shiftKey: key !== key.toLowerCase(),
      ctrlKey: false,
      metaKey: false,
      altKey: false,
    })
  }
}

/** In a split view, the side that was touched last gets the next codes. */
function touched({ target }: Event) {
  if (movesByKey) keepFocus()
  movesByKey = false
  if (receivers.length) wakeSound()
  for (let page = (target as Element).closest('.page'); page; page = page.parentElement?.closest('.page') ?? null) {
    const receiver = receivers.find(({ anchor }) => anchor.parentElement === page)
    if (receiver) return receiver === currentReceiver() ? undefined : connect(receiver)
  }
}

/**
 * When a search is submitted on the page, in its panes or sheets, or in a list beside it, the focus returns to the
 * scanner's input. Otherwise the next code would be appended to the search text.
 */
function searched({ target }: Event) {
  const form = target as Element
  const receiver = currentReceiver()
  if (!form.matches('[role="search"]') || !receiver?.locksFocus) return
  // A list may cover another one, with the same scan page beside it.
  const page = form.closest('.split-view') ?? form.closest('.page')
  // Sheets are above all pages. An open sheet keeps the focus, but its search field loses it.
  if (!page || page.contains(receiver.anchor) || receiver.anchor.parentElement?.contains(form))
    receiver.anchor.focus({ preventScroll: true })
}

let listening = false
/** Called when the app starts, whether or not a page receives codes. */
export function listen() {
  if (listening) return
  listening = true
  document.addEventListener('keydown', keyDown, true)
  document.addEventListener('keyup', (event) => readerFor(event)?.keys.release(event), true)
  document.addEventListener('input', typed, true)
  document.addEventListener('pointerdown', touched, true)
  document.addEventListener('submit', searched)
  document.addEventListener('focusin', () => (typedInto = null))
  document.addEventListener('focusin', keepFocus)
  document.addEventListener('focusout', keepFocus)
  watch([() => layers.length, () => openDialogs.length], keepFocus, { flush: 'post' })
}
