import { saveSetting } from '../../chain/settings'
import { anyCase, service } from '../../service'

export default service(['quickSettings'], {
  Save: (request) => saveSetting(request, request.input),
  BatchSave: (request) => (request.body as object[]).forEach((value) => saveSetting(request, anyCase(value))),
})
