import { savePickUp } from '../../chain/settings'
import { service, type Fields } from '../../service'

export default service(['quickSettings'], {
  /** The app changes only one property of shops this way. */
  BatchUpdate: (request) =>
    (request.input.tables as Fields[]).forEach(({ tableId, tableDtls }) =>
      savePickUp(request, Number(tableId), tableDtls[0].propertyValueCode === true),
    ),
})
