import { Hono } from 'hono'
import { mustHaveAccess } from '../engine/access'
import { anyCase, Refusal } from '../service'
import { atTill } from '../till/access'
import type { Tokens } from '../tokens'
import type { World } from '../world'
import { operations } from './operations'

/** Reports search for members, too. Customers find only members of their own shops, which the search itself ensures. */
const menus = ['MPOS', 'Report', 'APPBI']
const searches = ['VarnelMemberList', 'VarnelGradeList']

/** The chain's member system is a separate program with its own address and form of answers. */
export function memberSystem(world: World, tokens: Tokens) {
  const app = new Hono()
  app.post('/pos/:name', async (context) => {
    const user = tokens.userOf(context.req.header('authorization'))
    if (!user) return context.json({ code: 401, msg: '未登录' }, 401)
    const name = context.req.param('name')
    const run = Object.hasOwn(operations, name) ? operations[name] : undefined
    if (!run) {
      console.warn(`sandbox: the member system has no ${name}`)
      return context.json({ code: 404, msg: '接口不存在' }, 404)
    }
    try {
      const input = anyCase(await context.req.json())
      mustHaveAccess({ world, user, input, body: input }, searches.includes(name) ? { menus } : { ...atTill(), menus })
      return context.json({ code: 0, msg: '', ...run(world, input, user) })
    } catch (error) {
      if (error instanceof Refusal) return context.json({ code: 1, msg: error.message })
      console.error(`sandbox: member system, ${name}`, error)
      return context.json({ code: 500, msg: '会员系统内部错误' }, 500)
    }
  })
  return app
}
