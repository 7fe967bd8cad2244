import { afterEach, expect, test, vi } from 'vitest'
import { guardDoubleTaps } from './doubleTaps'

guardDoubleTaps()
afterEach(() => (document.body.innerHTML = ''))

function tap(element: Element, time: number, x = 100) {
  const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: x, clientY: 100 })
  Object.defineProperty(event, 'timeStamp', { value: time })
  element.dispatchEvent(event)
}

test.each([
  ['the second tap on what the first has opened is nobody’s', 1120, 103, 0],
  ['slow fingers pay nothing back on the page that has come', 1420, 103, 0],
  ['a tap after a pause counts', 1510, 100, 1],
  ['a quick tap elsewhere counts', 1120, 160, 1],
])('%s', (_case, time, x, pressed) => {
  document.body.innerHTML = '<button id="open"></button><button id="remove"></button>'
  const remove = vi.fn()
  document.querySelector('#remove')!.addEventListener('click', remove)
  tap(document.querySelector('#open')!, 1000)
  tap(document.querySelector('#remove')!, time, x)
  expect(remove).toHaveBeenCalledTimes(pressed)
})

test('a stepper hears every tap', () => {
  document.body.innerHTML = '<button><i></i></button>'
  const more = vi.fn()
  document.querySelector('button')!.addEventListener('click', more)
  for (const time of [5000, 5120, 5240]) tap(document.querySelector('i')!, time)
  expect(more).toHaveBeenCalledTimes(3)
})
