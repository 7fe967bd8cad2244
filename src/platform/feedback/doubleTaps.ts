import { layers } from '../pages/layers'

interface Tap {
  /** Nothing, where a window has come between. */
  on?: Element
  x: number
  y: number
  time: number
}

/** Taps are ignored for so long (ms) after something new appeared under the finger: nobody has read it yet. */
const unread = 600

/** A window that opened by itself is there for so long (ms) before the quickest hand can mean it. */
const unseen = 300

const controls = [
  'button',
  'a',
  'label',
  ...['button', 'checkbox', 'radio', 'switch', 'tab'].map((role) => `[role=${role}]`),
]
const controlOf = (element: Element) => element.closest(controls.join()) ?? element

/**
 * Many people tap twice, and some slowly. When the first tap has changed the screen, at once or after a request, the
 * second one must not press what appeared under the finger: "audit" where "send" was, "delete" on the next page, or the
 * answer to a question. Keys, and taps elsewhere, work at once.
 *
 * A window may also open by itself, behind a scan or a late answer. A tap that comes too early for it was meant for what it covers.
 */
export function ignoreDoubleTaps() {
  let last: Tap | undefined
  /** The element at the place of the last tap, and since when it is there. */
  let there: Element | undefined
  let since = -Infinity
  /** The page has changed since the last check. */
  let isNew = false
  /** For how long (ms) an element that has just stopped moving was already visible: users read a sheet while it slides in. */
  let lead = 0
  /** When a tap last did something, by the clock of the windows. */
  let passed = -Infinity

  function look() {
    if (!isNew) return
    isNew = false
    const found = last && document.elementFromPoint(last.x, last.y)
    // A disabled button counts as new when it is enabled.
    const now = found && !found.closest(':disabled') ? controlOf(found) : undefined
    if (now !== there) {
      there = now
      since = performance.now() - lead
    }
    lead = 0
  }
  function lookSoon() {
    if (!last || isNew) return
    isNew = true
    // After the frame has been drawn: measuring before that would make the browser compute the layout twice.
    requestAnimationFrame(() => setTimeout(look))
  }

  function judge(event: MouseEvent) {
    // Clicks by the keyboard have no position.
    if (!event.detail) return
    look()
    const { clientX: x, clientY: y, timeStamp: time } = event
    const target = event.target as Element
    const isAgain = last && Math.hypot(x - last.x, y - last.y) < 20 && !last.on?.contains(target)
    const opened = layers[layers.length - 1]?.since ?? -Infinity
    // What a tap opens is there within 0.2 s. Where taps have another clock, they may seem to come long before each window, and count.
    const isEarly = opened - passed > 200 && time - opened < unseen && time - opened > -3000
    // A tap on a label also clicks its field in the same instant; no finger is that fast.
    if (isEarly || (isAgain && time - last!.time > 30 && time - since < unread)) {
      event.preventDefault()
      event.stopPropagation()
      // Whoever taps twice means the page by the second one, too.
      if (isEarly) [last, there, since] = [{ x, y, time }, controlOf(target), opened]
      return
    }
    passed = performance.now()
    there = controlOf(target)
    last = { on: there, x, y, time }
    since = -Infinity
  }

  /** A user who scrolls looks at what appears. */
  const forget = () => (last = undefined)

  document.addEventListener('click', judge, true)
  for (const moved of ['pointercancel', 'wheel'])
    document.addEventListener(moved, forget, { capture: true, passive: true })
  // What slides in changes nothing in the document when it stops, so that is checked here.
  function stopped(event: Event) {
    if (!last) return
    const { elapsedTime, propertyName } = event as TransitionEvent
    if (event.type === 'animationend' || propertyName === 'transform') lead = Math.min(elapsedTime * 1000, 300)
    lookSoon()
  }
  for (const end of ['animationend', 'transitionend', 'transitioncancel']) document.addEventListener(end, stopped, true)
  new MutationObserver(lookSoon).observe(document, { subtree: true, childList: true, attributes: true })
}
