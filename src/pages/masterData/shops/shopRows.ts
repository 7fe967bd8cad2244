import {
  areaRow,
  headingRow,
  type Known,
  ouRow,
  placeRow,
  requiredTextRow,
  selectPage,
  statusRow,
  treeRow,
  trees,
} from '@/masterData'
import type { RecordRow } from '@/records'
import { kept } from '@/store'
import type { Shop } from './shop'

type Row = RecordRow<Shop>
const always = () => true

const phone = { type: 'tel', number: {} } as const

export const shopRows = ({ hasCodeRule, choicesOf }: Known): Row[] => [
  {
    ...requiredTextRow<Shop>(
      ['Code', '编码'],
      'shopCode',
      ['enterShopCode', '字母、数字、横线'],
      ['storeApp008', '编码必填！'],
    ),
    drops: /[^\w-]/g,
    isRequired: () => !hasCodeRule,
  } as Row,
  requiredTextRow(['Name', '名称'], 'shopName', ['enterShopName', '请输入店铺名称'], ['storeApp009', '名称必填！']),
  ouRow('ouName', 'opAreaName'),
  areaRow('opAreaName', { isRequired: always }),
  {
    kind: 'pick',
    label: ['correspondingWarehouse', '对应仓库'],
    field: 'stockId',
    name: 'stockName',
    missing: ['shopDataApp002', '对应仓库必填！'],
    isRequired: always,
    request: ({ ouId }) => ({
      key: 'stockId',
      control: 'stock',
      page: selectPage,
      params: { ouIdList: ouId ? [ouId] : [], routeName: 'shop', SearchKey: '' },
    }),
    take: ({ id, stockName }) => ({ stockId: Number(id), stockName }),
  },
  treeRow({
    label: ['operationXZ', '经营性质'],
    field: 'shopWorkPropertyid',
    name: 'shopWorkPropertyidTValue',
    tree: () => trees.items('ShopWorkProperty', 'name'),
  }),
  statusRow(),
  {
    kind: 'choice',
    label: ['OperatingStatus', '营业状态'],
    field: 'operatingStatus',
    choices: choicesOf('BAS_OperatingStatus'),
    // Required, because a shop without it can't have a till.
    isRequired: always,
    mayWait: true,
  },

  headingRow(['contactPerson', '联系人']),
  requiredTextRow(
    ['contactName1', '姓名'],
    'contact.contactPerson',
    ['enterContact', '请输入联系人'],
    ['shopDataApp001', '联系人名称必填'],
  ),
  { kind: 'text', label: ['mobileNumber', '手机号'], field: 'contact.mobile', ...phone },
  { kind: 'text', label: ['position', '职务'], field: 'contact.position' },
  {
    kind: 'choice',
    label: ['sex', '性别'],
    field: 'contact.sex',
    choices: [
      { value: 0, text: ['Undefined', '未定义'] },
      { value: 1, text: ['man', '男'] },
      { value: 2, text: ['woman', '女'] },
    ],
  },
  treeRow({
    label: ['logisticsCompany', '物流公司'],
    field: 'contact.logisticsCompanyId',
    name: 'contact.logisticsCompanyName',
    tree: () => trees.carriers(Number(kept.ouId.get())),
  }),
  treeRow({
    label: ['modeTransport', '运输方式'],
    field: 'contact.transportMethodId',
    name: 'contact.transportMethodName',
    tree: () => trees.items('TransportMethod', 'name'),
  }),

  headingRow(['aboutShop', '店铺']),
  placeRow('contact', undefined, 'place'),
  { kind: 'text', label: ['detailedAddress', '详细地址'], field: 'shopAddress', long: true },
  { kind: 'text', label: ['shopPhone', '店铺电话'], field: 'phone', ...phone },
  { kind: 'date', label: ['openingDate', '开业日期'], field: 'openingDate' },
  {
    kind: 'text',
    label: ['sellingAreaSize', '面积（㎡）'],
    field: 'sellingAreaSize',
    number: { integerLen: 6, decimalLen: 2 },
  },
  { kind: 'text', label: ['employeeNum', '员工人数'], field: 'employeeNum', number: { integerLen: 10, decimalLen: 0 } },
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
]
