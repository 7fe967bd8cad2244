import { nextTick } from 'vue'

/** So many ms may go into new parts at one go. */
const budget = 16
const waiting = new Set<() => void>()
/** When the parts that are drawn at one go were begun. */
let began = 0

/** Whether one more part can be drawn at once, and the screen still follows the finger. */
export function hasTime() {
  if (waiting.size) return false
  const now = performance.now()
  if (!began) {
    began = now
    queueMicrotask(() => (began = 0))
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

/** Draws a part as soon as there is time, behind those that wait already. Answers how to give it up. */
export function inTurn(draw: () => void) {
  // The frame that is being made would else wait for it.
  if (!waiting.size) setTimeout(goOn)
  waiting.add(draw)
  return () => void waiting.delete(draw)
}
