import { serviceUrl, type Text, type Translate } from '@/api'
import { ouRow, selectPage, statusRow } from '@/masterData'
import { toast } from '@/platform'
import { phoneRow, type RecordRow } from '@/records'
import type { SelectRequest, SelectRow } from '@/select'
import {
  appTerminal,
  customer,
  customerTerminal,
  employee,
  employeeAndCustomer,
  firstTerminals,
  identities,
  shopTerminal,
  standsForCustomer,
  standsForEmployee,
  supplier,
  terminalsOf,
} from './identities'
import ScopesRow from './ScopesRow.vue'
import type { Role, User } from './user'

type Row = RecordRow<User>
const always = () => true
const isNew = ({ id }: User) => !id

/** A request for records that belong to the user's organisation. The organisation must be chosen first. */
function requestFor(
  { ouId }: User,
  t: Translate,
  method: string,
  { title, ...more }: Omit<SelectRequest, 'key' | 'title'> & { title: Text },
): SelectRequest | undefined {
  if (!ouId) return void toast(t('selectOuTips001', '请先选择业务组织'))
  return {
    key: '',
    title: t(...title),
    page: selectPage,
    type: 'post',
    url: serviceUrl('basicPort', method),
    queryKey: 'SearchKey',
    params: { ouId: [ouId], status: 1 },
    ...more,
  }
}

const noEmployee = { employeeName: '', employeeId: '', employeeCode: '' } as const
const noContact = { contact_name: '', contactId: 0, contact_code: '' } as const
/**
 * Clears the employee and the customer or supplier when the user type changes. Only a user who was both employee and
 * customer keeps the one that remains.
 */
const othersThan = (userType: unknown, before: unknown) => ({
  ...(userType !== employee && noEmployee),
  ...(!(userType === customer && standsForCustomer(before)) && noContact),
})

/** The message for a missing employee. Users who work only in a shop need one, whose record says in which shops they work. */
function missingEmployee({ employeeId, userType, applyscope }: User): Text | undefined {
  if (employeeId || !standsForEmployee(userType)) return undefined
  if (userType === employeeAndCustomer) return ['UserDataApp027', '身份类型为(员工+客户)时,员工必选']
  const tickedTerminals = terminalsOf(userType)
    .map(({ value }) => value)
    .filter((value) => applyscope.includes(value))
    .join()
  if (tickedTerminals === `${shopTerminal},${appTerminal}`)
    return ['UserDataApp022', '终端类型为(店铺,APP)时,员工资料不能为空']
  return tickedTerminals === `${shopTerminal}` ? ['UserDataApp023', '终端类型为(店铺)时,员工资料不能为空'] : undefined
}
function missingContact({ contactId, userType }: User): Text | undefined {
  if (contactId || !standsForCustomer(userType)) return undefined
  return userType === customer
    ? ['UserDataApp024', '身份类型为(客户)时所属客户必选']
    : ['UserDataApp026', '身份类型为(员工+客户)时所属客户必选']
}

const takeContact = ({ id, contactCode, contactName }: SelectRow) => ({
  contactId: Number(id),
  contact_code: contactCode,
  contact_name: contactName,
})

const rolesOf = ({ roleCodes, 'form.roles': known }: User): Role[] =>
  (roleCodes ?? []).map(
    (roleCode) => known.find((role) => role.roleCode === roleCode) ?? { roleCode, displayName: roleCode },
  )

export const userRows: Row[] = [
  {
    kind: 'text',
    label: ['signInAs', '登录账号'],
    field: 'form.account',
    isShown: (user) => !!user['form.account'],
    isLocked: always,
  },
  {
    kind: 'text',
    label: ['userCode', '用户编码'],
    field: 'userCode',
    missing: ['UserDataApp018', '用户编码必填！'],
    isRequired: always,
  },
  {
    kind: 'text',
    label: ['userDisplayName', '用户名称'],
    field: 'displayName',
    missing: ['UserDataApp019', '用户名称必填！'],
    isRequired: always,
  },
  {
    kind: 'text',
    type: 'password',
    label: ['password', '密码'],
    field: 'password',
    placeholder: ({ id }) => (id ? ['passwordUnchanged', '不填则不修改'] : undefined),
    missing: ['UserDataApp020', '密码必填！'],
    isRequired: isNew,
  },
  {
    kind: 'text',
    type: 'password',
    label: ['confirmPassword', '确认密码'],
    field: 'endPassword',
    missing: ['UserDataApp021', '确认密码必填！'],
    isRequired: always,
    isShown: ({ id, password }) => !id || !!password,
    faultOf: ({ password, endPassword }) =>
      password === endPassword ? undefined : ['passwordsDiffer', '两次输入的密码不一致'],
  },
  { ...ouRow<User>('ouName'), isLocked: undefined },
  {
    kind: 'choice',
    label: ['identityType', '身份类型'],
    field: 'userType',
    choices: identities,
    alsoSets: (userType, { id, userType: before, applyscope }) => ({
      ...othersThan(userType, before),
      applyscope: (!id && firstTerminals[Number(userType)]) || applyscope,
    }),
  },
  {
    kind: 'pick',
    label: ['employee', '员工'],
    field: 'employeeId',
    name: 'employeeName',
    alsoClears: noEmployee,
    isShown: ({ userType }) => standsForEmployee(userType),
    faultOf: missingEmployee,
    request: (user, t) =>
      requestFor(user, t, 'EmployeeManagement/GetListForSelect', {
        title: ['UserDataApp016', '选择员工'],
        leftProp: 'employeeCode',
        rightProp: 'employeeName',
      }),
    take: ({ id, employeeCode, employeeName }) => ({ employeeId: Number(id), employeeCode, employeeName }),
  },
  {
    kind: 'pick',
    label: ['Client', '客户'],
    field: 'contactId',
    name: 'contact_name',
    alsoClears: noContact,
    isShown: ({ userType }) => standsForCustomer(userType),
    faultOf: missingContact,
    request: (user, t) =>
      requestFor(user, t, 'ContactCustomerManagement/GetCustomerPage', {
        title: ['SelectCustomer', '选择客户'],
        leftProp: 'contactCode',
        rightProp: 'contactName',
        queryKey: 'SerachKey',
        params: { ouId: [user.ouId], status: 1, contactWorkPropertyId: -1 },
      }),
    take: takeContact,
  },
  {
    kind: 'pick',
    label: ['isSupplierBool', '供应商'],
    field: 'contactId',
    name: 'contact_name',
    alsoClears: noContact,
    isShown: ({ userType }) => userType === supplier,
    request: (user, t) =>
      requestFor(user, t, 'ContactSupplierManagement/GetSupplierPage', {
        title: ['UserDataApp017', '选择供应商'],
        leftProp: 'contactCode',
        rightProp: 'contactName',
        queryKey: 'SearchKeyConfig',
      }),
    take: takeContact,
  },
  {
    kind: 'own',
    label: ['terminalType', '终端类型'],
    field: 'applyscope',
    view: ScopesRow,
    textOf: ({ userType, applyscope }, t) =>
      terminalsOf(userType)
        .filter(({ value }) => applyscope.includes(value))
        .map(({ text }) => t(...text))
        .join('、'),
    isShown: ({ userType }) => !!terminalsOf(userType).length,
    faultOf: ({ userType, applyscope }) =>
      userType === customer && !applyscope.includes(customerTerminal)
        ? ['UserDataApp025', '身份类型为(客户)时,终端类型(客户)必选']
        : undefined,
  },
  {
    kind: 'picks',
    label: ['userRoles', '关联角色'],
    field: 'roleCodes',
    name: (user, t) =>
      user.roleCodes
        ? rolesOf(user)
            .map(({ displayName }) => displayName)
            .join(',')
        : t('rolesUnknown', '未知，重新选择会替换现有角色'),
    request: (user, t) =>
      requestFor(user, t, 'Role/GetAll', {
        title: ['UserDataApp014', '选择关联角色'],
        leftProp: 'roleCode',
        rightProp: 'displayName',
        multiple: true,
        selectKey: 'roleCode',
        ticked: rolesOf(user),
      }),
    take: (rows) => ({
      roleCodes: rows.map(({ roleCode }) => String(roleCode)),
      'form.roles': rows as unknown as Role[],
    }),
  },
  {
    kind: 'pick',
    label: ['userGroup', '用户组'],
    field: 'userGroupId',
    name: 'userGroupId_UserGroupName',
    request: (user, t) =>
      requestFor(user, t, 'UserGroup/GetAll', {
        title: ['UserDataApp015', '选择用户组'],
        leftProp: 'userGroupCode',
        rightProp: 'userGroupName',
      }),
    take: ({ id, userGroupName }) => ({ userGroupId: Number(id), userGroupId_UserGroupName: userGroupName }),
  },
  phoneRow<User>('phoneNumber'),
  { kind: 'text', type: 'email', label: ['email', '邮箱'], field: 'email' },
  statusRow(),
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
]
