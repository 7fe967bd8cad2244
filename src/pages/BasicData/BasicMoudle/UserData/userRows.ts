import type { Ref } from 'vue'
import { serviceUrl, type Text } from '@/api'
import { toast } from '@/platform'
import { phoneRow, type Country, type RecordRow } from '@/records'
import type { SelectRequest, SelectRow, TreeChoice } from '@/select'
import {
  appTerminal, customer, customerTerminal, employeeAndCustomer, firstTerminals, identities, shopTerminal, standsForCustomer, standsForEmployee, supplier, terminalsOf,
} from './identities'
import ScopesRow from './ScopesRow.vue'
import type { Role, User } from './user'

type Row = RecordRow<User>
const always = () => true
const isNew = ({ id }: User) => !id

/** Records that belong to the user's organisation, which must be known. */
function ofOrganisation({ ouId }: User, method: string, more: Omit<SelectRequest, 'key'>): SelectRequest | undefined {
  if (!ouId) return void toast('请先选择业务组织')
  return { key: '', type: 'post', url: serviceUrl('basicPort', method), queryKey: 'SearchKey', params: { ouId: [ouId], status: 1 }, ...more }
}
const chosen = (row: SelectRow) => row as unknown as TreeChoice

/** Whom somebody stood for as a customer is nobody for a supplier. */
const nobody = { employeeName: '', employeeId: '', employeeCode: '', contact_name: '', contactId: 0, contact_code: '' } as const

/** Who works in a shop alone must be somebody whose shops are known. */
function missingEmployee({ employeeId, userType, applyscope }: User): Text | undefined {
  if (employeeId || !standsForEmployee(userType)) return undefined
  if (userType === employeeAndCustomer) return ['UserDataApp027', '身份类型为(员工+客户)时,员工必选']
  const ticked = terminalsOf(userType).map(({ value }) => value).filter((value) => applyscope.includes(value)).join()
  if (ticked === `${shopTerminal},${appTerminal}`) return ['UserDataApp022', '终端类型为(店铺,APP)时,员工资料不能为空']
  return ticked === `${shopTerminal}` ? ['UserDataApp023', '终端类型为(店铺)时,员工资料不能为空'] : undefined
}
function missingContact({ contactId, userType }: User): Text | undefined {
  if (contactId || !standsForCustomer(userType)) return undefined
  return userType === customer ? ['UserDataApp024', '身份类型为(客户)时所属客户必选'] : ['UserDataApp026', '身份类型为(员工+客户)时所属客户必选']
}

const takeContact = ({ id, contactCode, contactName }: SelectRow) => ({ contactId: Number(id), contact_code: contactCode, contact_name: contactName })

const nameOf = (roles: Role[], code: string) => roles.find(({ roleCode }) => roleCode === code)?.displayName ?? code

/** `roles` are those whose names are known. */
export const userRows = (countries: () => Country[], roles: Ref<Role[]>): Row[] => [
  { kind: 'text', label: ['userCode', '用户编码'], field: 'userCode', missing: ['UserDataApp018', '用户编码必填！'], isRequired: always },
  { kind: 'text', label: ['userDisplayName', '用户名称'], field: 'displayName', missing: ['UserDataApp019', '用户名称必填！'], isRequired: always },
  { kind: 'text', type: 'password', label: ['password', '密码'], field: 'password', placeholder: ({ id }) => (id ? ['passwordUnchanged', '不填则不修改'] : undefined), missing: ['UserDataApp020', '密码必填！'], isRequired: isNew },
  {
    kind: 'text', type: 'password', label: ['confirmPassword', '确认密码'], field: 'endPassword', missing: ['UserDataApp021', '确认密码必填！'], isRequired: always, isShown: ({ id, password }) => !id || !!password,
    faultOf: ({ password, endPassword }) => (password === endPassword ? undefined : ['passwordsDiffer', '两次输入的密码不一致']),
  },
  {
    kind: 'pick', label: ['businessOrganization', '业务组织'], field: 'ouId', name: 'ouName', missing: ['staffAPP018', '业务组织必填！'], isRequired: always,
    request: () => ({
      key: '', title: '选组织', type: 'get', multiple: false, url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
      label: 'ouName', value: 'id', childrenKey: 'children', queryKey: 'ouName', params: { Status: 1 },
    }),
    take: (row) => ({ ouId: Number(chosen(row).key), ouName: chosen(row).name }),
  },
  {
    kind: 'choice', label: ['identityType', '身份类型'], field: 'userType', choices: identities,
    brings: (userType, { id, applyscope }) => ({ ...nobody, applyscope: (!id && firstTerminals[Number(userType)]) || applyscope }),
  },
  {
    kind: 'pick', label: ['employee', '员工'], field: 'employeeId', name: 'employeeName', isShown: ({ userType }) => standsForEmployee(userType), faultOf: missingEmployee,
    request: (user) => ofOrganisation(user, 'EmployeeManagement/GetListForSelect', { title: '选择员工', leftProp: 'employeeCode', rightProp: 'employeeName' }),
    take: ({ id, employeeCode, employeeName }) => ({ employeeId: Number(id), employeeCode, employeeName }),
  },
  {
    kind: 'pick', label: ['Client', '客户'], field: 'contactId', name: 'contact_name', isShown: ({ userType }) => standsForCustomer(userType), faultOf: missingContact,
    request: (user) => ofOrganisation(user, 'ContactCustomerManagement/GetCustomerPage', { title: '选择客户', leftProp: 'contactCode', rightProp: 'contactName', queryKey: 'SerachKey' }),
    take: takeContact,
  },
  {
    kind: 'pick', label: ['isSupplierBool', '供应商'], field: 'contactId', name: 'contact_name', isShown: ({ userType }) => userType === supplier,
    request: (user) => ofOrganisation(user, 'ContactSupplierManagement/GetSupplierPage', { title: '选择供应商', leftProp: 'contactCode', rightProp: 'contactName', queryKey: 'SearchKeyConfig' }),
    take: takeContact,
  },
  {
    kind: 'own', label: ['terminalType', '终端类型'], field: 'applyscope', view: ScopesRow, isShown: ({ userType }) => !!terminalsOf(userType).length,
    faultOf: ({ userType, applyscope }) => (userType === customer && !applyscope.includes(customerTerminal) ? ['UserDataApp025', '身份类型为(客户)时,终端类型(客户)必选'] : undefined),
  },
  {
    kind: 'picks', label: ['userRoles', '关联角色'], field: 'roleCodes', name: ({ roleCodes }) => roleCodes.map((code) => nameOf(roles.value, code)).join(','),
    request: (user) =>
      ofOrganisation(user, 'Role/GetAll', {
        title: '选择关联角色', leftProp: 'roleCode', rightProp: 'displayName', multiple: true, selectKey: 'roleCode',
        ticked: user.roleCodes.map((roleCode) => ({ roleCode, displayName: nameOf(roles.value, roleCode) })),
      }),
    take(rows) {
      roles.value = rows as unknown as Role[]
      return { roleCodes: roles.value.map(({ roleCode }) => roleCode) }
    },
  },
  {
    kind: 'pick', label: ['userGroup', '用户组'], field: 'userGroupId', name: 'userGroupId_UserGroupName',
    request: (user) => ofOrganisation(user, 'UserGroup/GetAll', { title: '选择用户组', leftProp: 'userGroupCode', rightProp: 'userGroupName' }),
    take: ({ id, userGroupName }) => ({ userGroupId: Number(id), userGroupId_UserGroupName: userGroupName }),
  },
  phoneRow<User>('phoneNumber', countries),
  { kind: 'text', type: 'email', label: ['email', '邮箱'], field: 'email' },
  { kind: 'choice', label: ['Status', '状态'], field: 'status', choices: [{ value: 1, text: ['Enable', '启用'] }, { value: 0, text: ['Disable', '停用'] }] },
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
]
