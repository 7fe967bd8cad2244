import { layers } from '../pages/layers'

interface Tap {
  /** The tapped element. Missing when a window had just opened above it. */
  on?: Element
  x: number
  y: number
  time: number
}

/**
 * Taps are ignored for this time (ms) after something new has appeared under the finger, because the user can't have
 * read it yet.
 */
const readingTime = 600

/** The shortest time (ms) in which a user can react to a window that opened by itself. */
const reactionTime = 300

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
 * A window may also open by itself, after a scan or a late answer. A tap that comes too soon after that was meant for
 * what the window covers.
 */
export function ignoreDoubleTaps() {
  let lastTap: Tap | undefined
  /** The element at the position of the last tap, and the time at which it appeared. */
  let elementAtTap: Element | undefined
  let appearedAt = -Infinity
  /** The page has changed since the last check. */
  let hasChanged = false
  /**
   * For how long (ms) an element that has just stopped moving was already visible, since users read a sheet while it
   * slides in.
   */
  let visibleFor = 0
  /** When a tap last did something, as `performance.now()`. */
  let passedAt = -Infinity

  function look() {
    if (!hasChanged) return
    hasChanged = false
    const found = lastTap && document.elementFromPoint(lastTap.x, lastTap.y)
    // A disabled button counts as new when it is enabled.
    const elementNow = found && !found.closest(':disabled') ? controlOf(found) : undefined
    if (elementNow !== elementAtTap) {
      elementAtTap = elementNow
      appearedAt = performance.now() - visibleFor
    }
    visibleFor = 0
  }
  function lookSoon() {
    if (!lastTap || hasChanged) return
    hasChanged = true
    // Runs after the frame has been drawn, because measuring earlier would make the browser compute the layout twice.
    requestAnimationFrame(() => setTimeout(look))
  }

  function judge(event: MouseEvent) {
    // Clicks by the keyboard have no position.
    if (!event.detail) return
    look()
    const { clientX: x, clientY: y, timeStamp: time } = event
    const target = event.target as Element
    const isAgain = lastTap && Math.hypot(x - lastTap.x, y - lastTap.y) < 20 && !lastTap.on?.contains(target)
    const openedAt = layers[layers.length - 1]?.openedAt ?? -Infinity
    // Whatever a tap opens appears within 0.2 s. Where taps use another clock, they may seem to come long before each
    // window, so such taps aren't ignored.
    const isEarly = openedAt - passedAt > 200 && time - openedAt < reactionTime && time - openedAt > -3000
    // A tap on a label also clicks its field in the same instant. No finger is that fast.
    if (isEarly || (isAgain && time - lastTap!.time > 30 && time - appearedAt < readingTime)) {
      event.preventDefault()
      event.stopPropagation()
      // If the user taps twice, the second tap was also meant for the page below.
      if (isEarly) [lastTap, elementAtTap, appearedAt] = [{ x, y, time }, controlOf(target), openedAt]
      return
    }
    passedAt = performance.now()
    elementAtTap = controlOf(target)
    lastTap = { on: elementAtTap, x, y, time }
    appearedAt = -Infinity
  }

  /** A user who scrolls looks at what appears. */
  const forget = () => (lastTap = undefined)

  document.addEventListener('click', judge, true)
  for (const moved of ['pointercancel', 'wheel'])
    document.addEventListener(moved, forget, { capture: true, passive: true })
  // The end of an animation changes nothing in the document, so the observer doesn't notice it.
  function onMotionEnd(event: Event) {
    if (!lastTap) return
    const { elapsedTime, propertyName } = event as TransitionEvent
    if (event.type === 'animationend' || propertyName === 'transform') visibleFor = Math.min(elapsedTime * 1000, 300)
    lookSoon()
  }
  for (const end of ['animationend', 'transitionend', 'transitioncancel'])
    document.addEventListener(end, onMotionEnd, true)
  new MutationObserver(lookSoon).observe(document, { subtree: true, childList: true, attributes: true })
}
