import { expect, test } from 'vitest'
import type { Machine, Slot } from '@/smartMachine'
import { slotsOf } from './slots'

const slot = (id: number, skuId: number, stock: number) => ({ id, skuId, stock, maxStock: 8 }) as Slot
const machine = { slots: [slot(1, 5, 2), slot(2, 5, 4), slot(3, 6, 0), slot(4, 7, 8)] } as Machine
const of = (changed: [number, Partial<Slot>][] = []) =>
  slotsOf(machine, new Map([[5, 7]]), new Map(changed)).map(({ id, qty, checked }) => [id, qty, checked])

test('a slot gets no more than it has room for or the supply holds, whatever was typed before', () => {
  expect(of()).toEqual([
    [1, 6, true],
    [2, 1, true],
    [3, 0, false],
  ])
  expect(
    of([
      [1, { qty: 2 }],
      [2, { qty: 6, checked: false }],
    ]),
  ).toEqual([
    [1, 2, true],
    [2, 4, false],
    [3, 0, false],
  ])
})

test.each<[string, [number, Partial<Slot>][], [qty: number, most: number][]]>([
  [
    'what is typed for one leaves less for the other',
    [[2, { qty: 4 }]],
    [
      [3, 3],
      [4, 4],
    ],
  ],
  [
    'both are typed, and somebody has taken goods since',
    [
      [1, { qty: 6 }],
      [2, { qty: 4 }],
    ],
    [
      [6, 6],
      [1, 1],
    ],
  ],
  [
    'one isn’t ticked',
    [[1, { checked: false }]],
    [
      [6, 6],
      [4, 4],
    ],
  ],
])('two slots with the same goods never get more than the supply has: %s', (_case, changed, expected) => {
  const slots = slotsOf(machine, new Map([[5, 7]]), new Map(changed))
  expect(slots.slice(0, 2).map(({ qty, maxQty }) => [qty, maxQty])).toEqual(expected)
})
