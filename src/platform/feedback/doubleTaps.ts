interface Tap {
  on: Element
  x: number
  y: number
  time: number
}

/** So long (ms) after something has come up beneath a finger nobody has read it. */
const unread = 600

const controls = [
  'button',
  'a',
  'label',
  ...['button', 'checkbox', 'radio', 'switch', 'tab'].map((role) => `[role=${role}]`),
]
const controlOf = (element: Element) => element.closest(controls.join()) ?? element

/**
 * Many people tap twice, and some slowly. When the first tap has changed the screen, at once or after its request, the
 * second must not press what came up beneath the finger: "audit" where "send" was, "delete" on the next page, or the
 * answer to a question. Keys and other places work at once.
 */
export function ignoreDoubleTaps() {
  let last: Tap | undefined
  /** What lies where the last tap was, and since when. */
  let there: Element | undefined
  let since = -Infinity
  /** Something has changed since the last look. */
  let isNew = false
  /** How long (ms) what has just come to rest was in sight already: one reads a sheet while it rises. */
  let lead = 0

  function look() {
    if (!isNew) return
    isNew = false
    const found = last && document.elementFromPoint(last.x, last.y)
    // What can't be pressed yet comes up when it can.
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
    // Once the frame is drawn: before, the browser would have to place everything for the look, and once more for the frame.
    requestAnimationFrame(() => setTimeout(look))
  }

  function judge(event: MouseEvent) {
    // Keys press buttons, too, and have no place.
    if (!event.detail) return
    look()
    const { clientX: x, clientY: y, timeStamp: time } = event
    const target = event.target as Element
    const isAgain = last && Math.hypot(x - last.x, y - last.y) < 20 && !last.on.contains(target)
    // A label presses its field in the same instant; no finger is that fast.
    if (isAgain && time - last!.time > 30 && time - since < unread) {
      event.preventDefault()
      event.stopPropagation()
      return
    }
    there = controlOf(target)
    last = { on: there, x, y, time }
    since = -Infinity
  }

  /** Who moves the page himself looks at what comes. */
  const forget = () => (last = undefined)

  document.addEventListener('click', judge, true)
  for (const moved of ['pointercancel', 'wheel'])
    document.addEventListener(moved, forget, { capture: true, passive: true })
  // A sheet that rises changes nothing more when it has come.
  document.addEventListener(
    'animationend',
    ({ elapsedTime }) => {
      lead = Math.min(elapsedTime * 1000, 300)
      lookSoon()
    },
    true,
  )
  new MutationObserver(lookSoon).observe(document, { subtree: true, childList: true, attributes: true })
}
