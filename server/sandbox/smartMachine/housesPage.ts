import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { fileURLToPath } from 'node:url'
import { Refusal } from '../service'
import type { World } from '../world'
import { machineRow, machinesOf } from './machines'
import { fields } from '../world/machines'
import { advance, orders, robots } from './robotOrders'
import { orderRow } from './robotSteps'
import { block, breakMachine, buy } from './incidents'

/** The houses with their machines and robots, at /sandbox/rooms/: guests buy there, and things go wrong. */
export function houses(world: World) {
  const app = new Hono()
  app.get('/state', (context) => {
    advance(world)
    return context.json(
      fields.map(({ id, ouName }) => ({
        id,
        ouName,
        machines: machinesOf(world, id).map((machine) => machineRow(world, machine, true)),
        robots: robots(world).filter(({ ouId }) => ouId === id),
        orders: orders(world)
          .filter(({ ouId }) => ouId === id)
          .slice(-8)
          .reverse()
          .map((order) => orderRow(world, order)),
      })),
    )
  })
  app.post('/actions', async (context) => {
    const {
      action,
      id,
      slotId,
      qty = 1,
      room,
    } = await context.req.json<{ action: string; id: number; slotId?: number; qty?: number; room?: string }>()
    try {
      if (action === 'block') block(world, id)
      if (action === 'break') breakMachine(world, id)
      if (action === 'buy')
        buy(
          world,
          machinesOf(world).find((machine) => machine.id === id)!,
          slotId!,
          qty,
          room,
        )
      return context.json({})
    } catch (error) {
      if (error instanceof Refusal) return context.json({ refused: error.message })
      throw error
    }
  })
  const root = fileURLToPath(new URL('./page', import.meta.url))
  app.get('/*', serveStatic({ root, rewriteRequestPath: (path) => path.replace(/^\/sandbox\/rooms/, '') || '/' }))
  return app
}
