import { service } from '../../service'
import { invoicePlatform } from '../../till/invoices'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPlatShopConfig: ({ world }) => ({ platConfig: invoicePlatform(world) }),
})
