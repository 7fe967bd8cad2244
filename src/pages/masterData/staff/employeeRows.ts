import type { Text } from '@/api'
import { ouRow, requiredTextRow, selectPage, treeRow, trees } from '@/masterData'
import { toast } from '@/platform'
import { phoneRow, type RecordRow } from '@/records'
import { dictRequest, type SelectRow } from '@/select'
import type { Employee, EmployeeType } from './employee'
import ShopsRow from './ShopsRow.vue'
import StocksRow from './StocksRow.vue'

type Row = RecordRow<Employee>
const always = () => true
const isSaved = ({ id }: Employee) => !!id
const stateRow = (label: Text, field: Row['field'], on: Text, off: Text): Row => ({
  kind: 'choice',
  label,
  field,
  choices: [
    { value: 1, text: on },
    { value: 0, text: off },
  ],
})

/** Positions that were chosen before keep their ids, and positions in a shop can't be removed. */
function typesOf({ id, employeeTypes, employeeShops }: Employee, rows: SelectRow[]): EmployeeType[] {
  const isChosen = ({ employeeTypeid }: EmployeeType) =>
    rows.some(({ itemValue }) => Number(itemValue) === employeeTypeid)
  const keptTypes = employeeTypes.filter(
    (type) => isChosen(type) || employeeShops.some(({ employeeTypeId }) => employeeTypeId === type.employeeTypeid),
  )
  const inUse = keptTypes.filter((type) => !isChosen(type))
  if (inUse.length)
    toast([
      'positionsInUse',
      '{0}正用于所属店铺，请先在那里改',
      inUse.map(({ employeeTypeidTValue }) => employeeTypeidTValue).join(', '),
    ])
  const added = rows.filter(
    ({ itemValue }) => !keptTypes.some(({ employeeTypeid }) => employeeTypeid === Number(itemValue)),
  )
  return [
    ...keptTypes,
    ...added.map(({ itemValue, itemName }) => ({
      id: 0,
      employeeId: id,
      employeeTypeid: Number(itemValue),
      employeeTypeidTValue: String(itemName),
      isDefault: false,
    })),
  ]
}

/** `needsCode` is false where a rule makes the codes. */
export const employeeRows = (needsCode: boolean): Row[] => [
  {
    ...requiredTextRow<Employee>(
      ['Code', '编码'],
      'employeeCode',
      ['InputEmployeeCode', '请输入职员编码'],
      ['staffAPP016', '职员编码必填！'],
    ),
    isRequired: (employee) => !isSaved(employee) && needsCode,
    isLocked: isSaved,
  },
  requiredTextRow(
    ['Name', '名称'],
    'employeeName',
    ['staffAPP022', '请输入职员名称'],
    ['staffAPP017', '职员名称必填！'],
  ),
  ouRow('ouName'),
  treeRow({
    label: ['invDeptName', '部门'],
    title: ['staffAPP012', '选部门'],
    field: 'deptId',
    name: 'deptName',
    missing: ['staffAPP019', '部门必填！'],
    isRequired: always,
    tree: ({ ouId }, t) => (ouId ? trees.departments(ouId) : void toast(t('selectOuTips001', '请先选择业务组织'))),
  }),
  {
    kind: 'picks',
    label: ['EmployeeType', '职员类型'],
    field: 'employeeTypes',
    missing: ['staffAPP020', '职员类型必选！'],
    isRequired: always,
    name: ({ employeeTypes }) => employeeTypes.map(({ employeeTypeidTValue }) => employeeTypeidTValue).join(','),
    request: ({ employeeTypes }) => ({
      ...dictRequest('', '职员类型', 'employeeType'),
      page: selectPage,
      multiple: true,
      ticked: employeeTypes.map(({ employeeTypeid, employeeTypeidTValue }) => ({
        itemValue: employeeTypeid,
        itemName: employeeTypeidTValue,
      })),
    }),
    take: (rows, employee) => ({ employeeTypes: typesOf(employee, rows) }),
  },
  {
    kind: 'own',
    label: ['staffShops', '所属店铺'],
    field: 'employeeShops',
    view: ShopsRow,
    textOf: ({ employeeShops }) =>
      employeeShops.map(({ shopId_ShopName, employeeTypeName }) => `${shopId_ShopName} ${employeeTypeName}`).join('、'),
    faultOf: ({ employeeShops }) =>
      employeeShops.some(({ employeeTypeId }) => !employeeTypeId)
        ? ['staffAPP021', '所属店铺请选择职员类型']
        : undefined,
  },
  {
    kind: 'own',
    label: ['staffStocks', '所属仓库'],
    field: 'employeeStocks',
    view: StocksRow,
    textOf: ({ employeeStocks }, t) =>
      employeeStocks
        .map(({ stockName, isDefault }) => (isDefault ? `${stockName} (${t('default', '默认')})` : stockName))
        .join('、'),
  },
  phoneRow<Employee>('mobile'),
  stateRow(['statusTValue', '职员状态'], 'status', ['95InService', '在职'], ['95Dimission', '离职']),
  stateRow(['Status', '状态'], 'enableStatus', ['Enable', '启用'], ['Disable', '停用']),
  {
    kind: 'choice',
    label: ['sex', '性别'],
    field: 'sex',
    choices: [
      { value: 0, text: ['Undefined', '未定义'] },
      { value: 1, text: ['man', '男'] },
      { value: 2, text: ['woman', '女'] },
    ],
  },
  { kind: 'date', label: ['birthday', '生日'], field: 'birthday' },
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
]
