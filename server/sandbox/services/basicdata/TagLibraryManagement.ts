import { service } from '../../service'

/** What a cashier says about a sale. The demo shops ask for nothing. */
export default service({ GetAllTag: ({ world }) => world.keep('orderTags', () => [] as object[]) })
