import { expect, test } from 'vitest'
import { branches } from '../world/branches'
import { startOf, dayOf } from '../world/clock'
import { createSandbox } from '../index'
import { movesIn, stockAt } from './ledger'

const { world } = createSandbox({ pastSales: true })
const today = dayOf(Date.now())
const sum = (moves: { qty: number }[]) => moves.reduce((all, { qty }) => all + qty, 0)

test.each([
  ['the central warehouse', 20, 260],
  ['a shop with a till', 21, 200],
  ['another shop with a till', 23, 30],
  ['a shop without a till', branches(world).at(-3)!.stockId, 40],
])('the ledger of %s leads to its present stock, and never falls below zero', (_name, stockId, days) => {
  const from = startOf(today - days)
  const moves = movesIn(world, stockId, { from, until: Date.now() })
  expect(moves.length).toBeGreaterThan(20)
  expect(moves.every(({ by }) => by.billCode && by.kind)).toBe(true)
  const [before, now] = [stockAt(world, stockId, from - 1), stockAt(world, stockId)]
  for (const [skuId, qty] of now) {
    const own = moves.filter((move) => move.skuId === skuId)
    expect((before.get(skuId) ?? 0) + sum(own)).toBe(qty)
    let left = before.get(skuId) ?? 0
    for (const move of own)
      expect((left += move.qty), `${stockId}/${skuId} ${move.by.billCode}`).toBeGreaterThanOrEqual(0)
  }
})
