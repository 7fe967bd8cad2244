import { nextTick } from 'vue'

/** The time (ms) that may be spent on rendering in each frame. Layout and painting take twice as long again. */
const budget = 5
/** The time (ms) for parts that waited: they are rendered between two frames, with only their own layout. */
const budgetBetween = 10
const waitingParts = new Set<() => void>()
/** When the rendering for the next frame began. */
let frameBeganAt = 0
let isPlanned = false

const afterFrame = (work: () => void) => requestAnimationFrame(() => setTimeout(work))

/** Begins the next frame's budget, unless some of it is spent already. */
function begin() {
  if (frameBeganAt) return
  frameBeganAt = performance.now()
  afterFrame(() => (frameBeganAt = 0))
}

/** Whether another part can be rendered at once without delaying the user's touch. */
export function hasTime() {
  if (waitingParts.size) return false
  begin()
  return performance.now() - frameBeganAt < budget
}

/** What is rendered in one go is laid out and painted in one go too, so only some of the waiting parts are rendered after each frame. */
async function goOn() {
  begin()
  try {
    for (const draw of waitingParts) {
      waitingParts.delete(draw)
      draw()
      await nextTick()
      if (performance.now() - frameBeganAt > budgetBetween) break
    }
    // Forces the layout here, in a separate task, because the next frame is busy with the rows that appear in it.
    void document.body.offsetHeight
  } finally {
    isPlanned = false
    if (waitingParts.size) plan()
  }
}

function plan() {
  if (isPlanned) return
  isPlanned = true
  afterFrame(() => void goOn())
}

/** Renders a part as soon as there is time, after those that are waiting. Returns a function that cancels it. */
export function drawInTurn(draw: () => void) {
  waitingParts.add(draw)
  plan()
  return () => void waitingParts.delete(draw)
}
