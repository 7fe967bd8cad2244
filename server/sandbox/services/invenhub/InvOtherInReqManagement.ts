import { otherIn, otherInReq } from '../../bills/otherGoods'
import { otherMethods, receiptOf } from '../../bills/otherService'
import { applicationScan } from '../../scanJobs/applications'
import { service } from '../../service'
import { printTemplates } from '../../world/printTemplates'

const made = { kind: otherIn, type: 16 }

export default service(['ShopTools'], {
  ...otherMethods({ kind: otherInReq, side: 'in', made, templates: printTemplates.otherInReq }),
  ...applicationScan({ source: otherInReq, made: otherIn, header: (from) => receiptOf(made, from) }),
})
