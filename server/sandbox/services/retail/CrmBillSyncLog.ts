import { service, type Fields } from '../../service'
import type { World } from '../../world'
import { atTill } from '../../till/access'

/** The tills' requests to the member system. */
const crmLog = (world: World) => world.keep('crmLog', () => [] as Fields[])

export default service(atTill(), { Create: ({ body, world }) => void crmLog(world).push(body as Fields) })
