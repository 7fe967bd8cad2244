import { among, fitting } from '../../engine/list'
import { paged } from '../../service'
import { exceptions } from '../../smartMachine/notices'
import { machineService } from '../../smartMachine/staff'

export default machineService({
  GetAll({ input, world }) {
    const found = fitting(exceptions(world), input, { ids: among('id'), ouIds: among('ouId') })
    return paged(
      found.filter(({ isHandled }) => input.isHandled === undefined || isHandled === input.isHandled).reverse(),
      input,
    )
  },
  BatchMarkAsHandled({ body, world }) {
    for (const exception of exceptions(world)) if ((body as number[]).includes(exception.id)) exception.isHandled = true
  },
})
