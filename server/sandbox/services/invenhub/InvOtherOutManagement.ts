import { otherOut, otherOutReq } from '../../bills/otherGoods'
import { otherMethods } from '../../bills/otherService'
import { service } from '../../service'
import { printTemplates } from '../../world/printTemplates'

export default service(
  ['ShopTools'],
  otherMethods({
    kind: otherOut,
    side: 'out',
    source: { kind: otherOutReq, type: 18 },
    templates: printTemplates.otherOut,
  }),
)
