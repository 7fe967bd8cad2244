import { nextTick } from 'vue'

/** The time (ms) that may be spent on rendering before the browser gets a turn. Layout and painting take twice as long again. */
const budget = 10
const waiting = new Set<() => void>()
/** When the current rendering began. */
let began = 0

/** Whether another part can be rendered at once without delaying the user's touch. */
export function hasTime() {
  if (waiting.size) return false
  const now = performance.now()
  if (!began) {
    began = now
    // A frame may render twice: again once the new rows are measured.
    setTimeout(() => (began = 0))
  }
  return now - began < budget
}

async function goOn() {
  const start = performance.now()
  try {
    for (const draw of waiting) {
      if (performance.now() - start > budget) break
      waiting.delete(draw)
      draw()
      await nextTick()
    }
  } finally {
    if (waiting.size) setTimeout(goOn)
  }
}

/** Renders a part as soon as there is time, after those that are waiting. Returns a function that cancels it. */
export function inTurn(draw: () => void) {
  // In a new task, so that the current frame isn't delayed.
  if (!waiting.size) setTimeout(goOn)
  waiting.add(draw)
  return () => void waiting.delete(draw)
}
