import { buyers } from '../../styleSelection/plan'
import { finds } from '../../engine/menus'
import { among, fitting, like, pageOf, sorted, withStatus } from '../../engine/list'
import { findRecord, forOffice, recordCalls } from '../../masterData/engine'
import { allRoles, userKind } from '../../masterData/people'
import { atTill } from '../../till/access'
import { only, paged, refuse, service, type Request } from '../../service'
import { employees } from '../../world/employees'
import { opened } from '../../tokens'
import type { Account } from '../../world/people'
import { groupName } from './UserGroup'

/** The scopes by type of user. Shop users also have BI. */
const scopes = { 1: [1], 2: [2, 7, 8], 3: [5], 5: [6] }

/** A user as the user's page loads it. The password is never sent; a placeholder only says that there is one. */
function wholeRecord(account: Account, { world }: Pick<Request, 'world'>) {
  const { userId, userCode, userName, phoneNumber, platformType, userType, employeeId, ouId, status, roleCodes, sent } =
    account
  const employee = employees(world).find(({ id }) => id === employeeId)
  const [contact] = account.userContacts
  const roles = allRoles.filter(({ roleCode }) => roleCodes.includes(roleCode))
  return {
    moblieAreaCode: '86',
    email: `${userCode}@demo.com`,
    remark: '',
    applyscope: scopes[platformType],
    languageId: 0,
    userGroupId: '',
    ...sent,
    id: userId,
    userId,
    userCode,
    displayName: userName,
    phoneNumber,
    ouId,
    status,
    userType,
    roleCodes,
    roles,
    password: '********',
    domainName: 'demo.com',
    ouName: world.group.ouName,
    userGroupId_UserGroupName: groupName(sent?.userGroupId),
    employeeId,
    employeeCode: employee?.employeeCode ?? '',
    employeeName: employee?.employeeName ?? '',
    statusTValue: Number(status) ? '启用' : '停用',
    contactId: contact?.contactId ?? account.contactId ?? 0,
    contact_code: contact?.contactCode ?? '',
    contact_name: contact?.contactName ?? account.contact_name ?? '',
  }
}

const checkedUsers = (world: Request['world']) => world.keep('checkedUsers', () => new Set<number>())
function freePhone(world: Request['world'], user: Account, phone: string) {
  if (world.accounts.some((account) => account !== user && account.phoneNumber === phone))
    refuse('该手机号已被其他用户使用')
}

export default service(
  'everybody',
  {
    LoginSendValidate({ input, world }) {
      if (!world.accounts.some((account) => account.phoneNumber === input.phoneNum)) refuse('手机号未注册')
      world.sendCode(input.phoneNum)
    },
    RecordClientId: () => null,
    /** Users whose lists can be filtered by author also get the names, and no more than these. */
    GetAll: only(['APP-BasicData', 'supplyChainApp', 'chainApplications'], ({ input, user, world }) => {
      const rows = world.accounts.map((account) => wholeRecord(account, { world }))
      const found = fitting(rows, input, {
        searchKey: like('userCode', 'displayName', 'phoneNumber'),
        userCode: like('userCode'),
        displayName: like('displayName'),
        ouId: among('ouId'),
        userType: among('userType'),
      })
      const isOffice = finds({ user, world }, ['APP-BasicData'])
      return pageOf(sorted(withStatus(found, input), input.sorting), input, (row) =>
        isOffice ? row : { id: row.id, displayName: row.displayName, userCode: row.userCode },
      )
    }),
    /** Some records don't name their roles, for example the one of 方洁. */
    Get: forOffice(({ input, world }) => {
      const { roleCodes, roles, ...record } = wholeRecord(findRecord(userKind, world, input.id).account, { world })
      return record.userCode === 'rooms' ? record : { ...record, roleCodes, roles }
    }),
    ...recordCalls(userKind),
    /** Type 9 means buyers, who choose and design styles. */
    GetUsersForEmployeeType: only(['styleSelection'], ({ input, world }) =>
      paged(
        (input.employeeTypeid ?? []).includes(9)
          ? fitting(buyers(world), input, { ouId: among('ouId') }).map(({ userId, userName }) => ({
              id: userId,
              displayName: userName,
            }))
          : [],
        input,
      ),
    ),
    GetUserListWithMemberCenterId: only(atTill(), ({ input, world }) =>
      world.accounts
        .filter(({ userCode, userName }) => `${userCode} ${userName}`.includes(String(input.info ?? '')))
        .map(({ userCode, userName }) => ({ userCode, displayName: userName })),
    ),
    UpdateUserName({ input, user }) {
      user.userName = String(input.newUserName ?? '').trim() || refuse('请输入用户名称')
    },
    SendValidateCode: ({ user, world }) => world.sendCode(user.phoneNumber),
    SendValidateCodeByPhone({ input, user, world }) {
      freePhone(world, user, input.phoneNum)
      world.sendCode(input.phoneNum)
    },
    ValidateCode({ input, user, world }) {
      if (!world.takeCode(user.phoneNumber, input.code)) refuse('验证码错误或已过期')
      checkedUsers(world).add(user.userId)
    },
    /** Requires the code that was sent to the old number. */
    UpdatePhoneNumber({ input, user, world }) {
      freePhone(world, user, input.newPhoneNumber)
      if (!checkedUsers(world).has(user.userId)) refuse('请先验证当前手机号')
      if (!world.takeCode(input.newPhoneNumber, input.code)) refuse('验证码错误或已过期')
      checkedUsers(world).delete(user.userId)
      user.phoneNumber = input.newPhoneNumber
    },
    UpdateUserEmployeePhoneNumber({ input, user, world }) {
      freePhone(world, user, input.phoneNumber)
      user.phoneNumber = input.phoneNumber
    },
    ChangePassword({ input, user, world }) {
      const key = world.keep<string | undefined>('passwordKey', () => undefined)
      if (opened(input.currentPassword, key) !== user.password) refuse('原密码错误')
      const password = opened(input.newPassword, key)
      if (password.length < 6) refuse('新密码至少 6 位')
      user.password = password
    },
    UpdateGravatar({ input, user }) {
      user.gravatar = input.gravatar
    },
  },
  { openMethods: ['LoginSendValidate'] },
)
