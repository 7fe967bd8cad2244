import { among, fitting, like, pageOf, sorted, withStatus } from '../../engine/list'
import { findRecord, forOffice, recordCalls } from '../../masterData/engine'
import { allRoles, identityOf, userKind } from '../../masterData/people'
import { refuse, service, type Request } from '../../service'
import { employees } from '../../world/employees'
import type { Account } from '../../world/people'
import { groupName } from './UserGroup'

const scopes = { 1: [1], 2: [2, 7], 3: [5], 5: [6] }

/** A user as his own page loads him. His password never leaves; what comes in its place only says that there is one. */
function wholeRecord(account: Account, { world }: Pick<Request, 'world'>) {
  const { userId, userCode, userName, phoneNumber, platformType, employeeId, ouId, status, roleCodes, sent } = account
  const employee = employees(world).find(({ id }) => id === employeeId)
  const [contact] = account.userContacts
  const roles = allRoles.filter(({ roleCode }) => roleCodes.includes(roleCode))
  return {
    moblieAreaCode: '86', email: `${userCode}@demo.com`, remark: '', applyscope: scopes[platformType], languageId: 0, userGroupId: '', ...sent,
    id: userId, userId, userCode, displayName: userName, phoneNumber, ouId, status, userType: identityOf(account), roleCodes, roles, password: '********', domainName: 'demo.com',
    ouName: world.group.ouName, userGroupId_UserGroupName: groupName(sent?.userGroupId), employeeId, employeeCode: employee?.employeeCode ?? '', employeeName: employee?.employeeName ?? '', statusTValue: Number(status) ? '启用' : '停用',
    contactId: contact?.contactId ?? account.contactId ?? 0, contact_code: contact?.contactCode ?? '', contact_name: contact?.contactName ?? account.contact_name ?? '',
  }
}

export default service(
  {
    LoginSendValidate({ input, world }) {
      if (!world.accounts.some((account) => account.phoneNumber === input.phoneNum)) refuse('手机号未注册')
      world.sendCode(input.phoneNum)
    },
    RecordClientId: () => null,
    GetAll: forOffice(({ input, world }) => {
      const rows = world.accounts.map((account) => wholeRecord(account, { world }))
      const found = fitting(rows, input, { searchKey: like('userCode', 'displayName', 'phoneNumber'), userCode: like('userCode'), displayName: like('displayName'), ouId: among('ouId'), userType: among('userType') })
      return pageOf(sorted(withStatus(found, input), input.sorting), input, (row) => row)
    }),
    Get: forOffice(({ input, world }) => wholeRecord(findRecord(userKind, world, input.id).account, { world })),
    ...recordCalls(userKind),
    GetUserListWithMemberCenterId: ({ input, world }) =>
      world.accounts.filter(({ userCode, userName }) => `${userCode} ${userName}`.includes(String(input.info ?? ''))).map(({ userCode, userName }) => ({ userCode, displayName: userName })),
    UpdateGravatar({ input, user }) {
      user.gravatar = input.gravatar
    },
  },
  { open: ['LoginSendValidate'] },
)
