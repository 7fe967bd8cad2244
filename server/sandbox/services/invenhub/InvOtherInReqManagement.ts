import { otherIn, otherInReq } from '../../bills/otherGoods'
import { otherMethods } from '../../bills/otherService'
import { service } from '../../service'
import { printTemplates } from '../../world/printTemplates'

export default service(otherMethods({ kind: otherInReq, side: 'in', made: { kind: otherIn, type: 16 }, templates: printTemplates.otherInReq }))
