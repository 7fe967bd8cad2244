import { expect, test } from 'vitest'
import { dragged, whole, zoomed } from './zoom'

const area = { width: 300, height: 600 }

test('zoom stops at 0.4 and at 4, and what lies under the fingers stays there', () => {
  expect(zoomed(whole, 2, { x: 50, y: 20 })).toEqual({ scale: 2, x: -50, y: -20 })
  expect([zoomed(whole, 100, whole).scale, zoomed(whole, 0.01, whole).scale]).toEqual([4, 0.4])
})

test('two fingers zoom and move at once, one only moves', () => {
  const before = [
    { x: -50, y: 0 },
    { x: 50, y: 0 },
  ]
  expect(
    dragged(
      whole,
      before,
      [
        { x: -90, y: 10 },
        { x: 110, y: 10 },
      ],
      area,
    ),
  ).toEqual({ scale: 2, x: 10, y: 10 })
  expect(dragged(whole, [{ x: 0, y: 0 }], [{ x: 30, y: -40 }], area)).toEqual({ scale: 1, x: 30, y: -40 })
})

test("a picture can't be dragged off the screen", () => {
  expect(dragged(whole, [{ x: 0, y: 0 }], [{ x: 9999, y: -9999 }], area)).toEqual({ scale: 1, x: 150, y: -300 })
})
