import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addLayer } from '../pages/layers'
import { ignoreDoubleTaps } from './doubleTaps'

ignoreDoubleTaps()
const setTime = (time: number) => vi.spyOn(performance, 'now').mockReturnValue(time)
beforeEach(() => {
  // The last element fills the screen.
  document.elementFromPoint = () => document.body.lastElementChild
})
afterEach(() => (document.body.innerHTML = ''))

function tap(element: Element, time: number, { x = 100, detail = 1 } = {}) {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail, clientX: x, clientY: 100 })
  Object.defineProperty(event, 'timeStamp', { value: time })
  element.dispatchEvent(event)
}

const painted = () => new Promise((resolve) => setTimeout(resolve, 40))

interface Second {
  comes: number
  time: number
  x?: number
  detail?: number
  isMoved?: boolean
  /** Seconds. */
  risesFor?: number
  /** Something else has slid in before the first tap, while the user scrolled. */
  follows?: boolean
}
const slidIn = (elapsedTime: number) =>
  document.body.lastElementChild!.dispatchEvent(
    Object.assign(new Event('animationend', { bubbles: true }), { elapsedTime }),
  )

test.each<[string, Second, number]>([
  ['a second tap is not meant for what the first one has opened', { comes: 1010, time: 1120 }, 0],
  ['nor is a slow one', { comes: 1010, time: 1560 }, 0],
  ['nor one on what appears after a request', { comes: 4000, time: 4500 }, 0],
  ['nor one after a sheet that somebody has long read', { comes: 1010, time: 1400, follows: true }, 0],
  ['what has been read can be pressed', { comes: 1010, time: 1620 }, 1],
  ['a sheet is read while it slides in', { comes: 1200, time: 1700, risesFor: 0.18 }, 1],
  ['other places work at once', { comes: 1010, time: 1120, x: 160 }, 1],
  ['keys work at once', { comes: 1010, time: 1120, detail: 0 }, 1],
  ['a user who scrolls looks at the page', { comes: 1010, time: 1560, isMoved: true }, 1],
])(
  'a second tap on what has just appeared: %s',
  async (_case, { comes, time, isMoved = false, risesFor, follows, ...how }, pressed) => {
    document.body.innerHTML = '<button></button>'
    if (follows) {
      document.dispatchEvent(new Event('pointercancel'))
      await painted()
      slidIn(0.3)
    }
    setTime(1000)
    tap(document.querySelector('button')!, 1000)
    setTime(comes)
    document.body.innerHTML = '<button></button>'
    if (risesFor) slidIn(risesFor)
    await painted()
    if (isMoved) document.dispatchEvent(new Event('pointercancel'))
    const audit = vi.fn()
    document.querySelector('button')!.addEventListener('click', audit)
    setTime(time)
    tap(document.querySelector('button')!, time, how)
    expect(audit).toHaveBeenCalledTimes(pressed)
  },
)

test('a list that slides under the finger can be tapped once it has been there long enough to read', async () => {
  document.body.innerHTML = '<button></button><button></button>'
  const [province, city] = document.querySelectorAll('button')
  const choose = vi.fn()
  city.addEventListener('click', choose)
  let under = province
  document.elementFromPoint = () => under
  setTime(8000)
  tap(province, 8000)
  province.className = 'chosen'
  await painted()
  under = city
  setTime(8300)
  city.dispatchEvent(
    Object.assign(new Event('transitionend', { bubbles: true }), { elapsedTime: 0.3, propertyName: 'transform' }),
  )
  await painted()
  // The tap itself changes the page before it is judged.
  setTime(9500)
  province.className = ''
  await Promise.resolve()
  tap(city, 9500)
  expect(choose).toHaveBeenCalledTimes(1)
})

test('a stepper counts every fast tap, although its number changes each time', async () => {
  document.body.innerHTML = '<button><i></i></button>'
  const button = document.querySelector('button')!
  const more = vi.fn(() => (button.innerHTML = '<i></i>'))
  button.addEventListener('click', more)
  for (const time of [5000, 5120, 5240]) {
    setTime(time)
    tap(button.querySelector('i')!, time, { x: 300 })
    await painted()
  }
  expect(more).toHaveBeenCalledTimes(3)
})

test.each<[string, { opens?: number; taps: number[]; detail?: number }, number]>([
  ['a tap was meant for the page when a window has just opened by itself', { taps: [200] }, 0],
  ['so were both of a double tap', { taps: [100, 400] }, 0],
  ['a window that has been seen can be used', { taps: [350] }, 1],
  ['what a tap has opened takes the next one at once', { opens: 20, taps: [100] }, 1],
  ['keys work at once', { taps: [200], detail: 0 }, 1],
  ['where taps have another clock, a window can be used all the same', { taps: [-60_000] }, 1],
])('a tap after a window has opened: %s', (_case, { opens = 3000, taps, detail }, pressed) => {
  document.body.innerHTML = '<button></button>'
  const button = document.querySelector('button')!
  document.dispatchEvent(new Event('pointercancel'))
  setTime(100_000)
  tap(button, 100_000)
  const opened = 100_000 + opens
  setTime(opened)
  const close = addLayer(() => {})
  const forgetWish = vi.fn()
  button.addEventListener('click', forgetWish)
  for (const time of taps) tap(button, opened + time, { x: 300, detail })
  close()
  expect(forgetWish).toHaveBeenCalledTimes(pressed)
})
