import { otherIn, otherInReq } from '../../bills/otherGoods'
import { otherMethods, receiptOf } from '../../bills/otherService'
import { applicationScan } from '../../scanJobs/applications'
import { service } from '../../service'
import { printTemplates } from '../../world/printTemplates'

const target = { kind: otherIn, type: 16 }

export default service(['ShopTools'], {
  ...otherMethods({ kind: otherInReq, side: 'in', target, templates: printTemplates.otherInReq }),
  ...applicationScan({ source: otherInReq, targetKind: otherIn, header: (from) => receiptOf(target, from) }),
})
