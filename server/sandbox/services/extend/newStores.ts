import { asked, reviewed } from '../../chain/answers'
import { detail, found, remove, saved, send } from '../../chain/newStores'
import { service } from '../../service'

export default service(['chainApplications'], {
  'basicdata/bas/pre/shop/query': asked(found),
  'basicdata/bas/pre/shop/getDetail': asked(detail),
  'basicdata/bas/pre/shop/add': asked(saved),
  'basicdata/bas/pre/shop/modify': asked(saved),
  'basicdata/qz/auditPreShop/aud/send': reviewed(send),
  'basicdata/qz/auditPreShop/aud/delete': asked(remove),
})
