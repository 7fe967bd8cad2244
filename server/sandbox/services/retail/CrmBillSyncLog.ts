import { service, type Fields } from '../../service'
import type { World } from '../../world'

/** What the tills have asked of the member system. */
export const crmLog = (world: World) => world.keep('crmLog', () => [] as Fields[])

export default service({ Create: ({ body, world }) => void crmLog(world).push(body as Fields) })
