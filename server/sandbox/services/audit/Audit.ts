import { rightsOf } from '../../engine/rights'
import { service } from '../../service'

export default service('everybody', {
  /** Whether this user may audit bills of this kind. */
  CheckAuditPermission({ input, user }) {
    const succeeded = rightsOf(user, input.moduleUrl).Audit
    return { succeeded, message: succeeded ? '' : '您没有审核权限' }
  },
})
