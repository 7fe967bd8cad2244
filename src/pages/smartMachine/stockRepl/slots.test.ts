import { expect, test } from 'vitest'
import type { Machine, Slot } from '@/smartMachine'
import { slotsOf } from './slots'

const slot = (id: number, skuId: number, stock: number) => ({ id, skuId, stock, maxStock: 8 }) as Slot
const machine = { slots: [slot(1, 5, 2), slot(2, 5, 4), slot(3, 6, 0), slot(4, 7, 8)] } as Machine
const of = (changed: [number, Partial<Slot>][] = []) =>
  slotsOf(machine, new Map([[5, 7]]), new Map(changed)).map(({ id, qty, checked }) => [id, qty, checked])

test('a slot takes what fits, as long as the supply lasts, whatever was typed before somebody else filled it', () => {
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
