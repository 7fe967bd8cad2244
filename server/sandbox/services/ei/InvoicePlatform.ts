import { service } from '../../service'
import { invoicePlatform } from '../../till/invoices'

export default service({
  GetPlatShopConfig: ({ world }) => ({ platConfig: invoicePlatform(world) }),
})
