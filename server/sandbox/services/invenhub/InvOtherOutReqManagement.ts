import { otherOut, otherOutReq } from '../../bills/otherGoods'
import { otherMethods, receiptOf } from '../../bills/otherService'
import { applicationScan } from '../../scanJobs/applications'
import { service } from '../../service'
import { printTemplates } from '../../world/printTemplates'

const target = { kind: otherOut, type: 18 }

export default service(['ShopTools'], {
  ...otherMethods({ kind: otherOutReq, side: 'out', target, templates: printTemplates.otherOutReq }),
  ...applicationScan({ source: otherOutReq, targetKind: otherOut, header: (from) => receiptOf(target, from) }),
})
