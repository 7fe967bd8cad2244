import type { Text } from '@/api'
import { chainBasicData } from '@/chain'
import AreaRow from '@/chain/AreaRow.vue'
import { treeRow, trees } from '@/masterData'
import type { Area, RecordRow } from '@/records'
import { dictRequest, type SelectRow } from '@/select'
import { useScope } from '@/store'
import { needsArea } from './checks'
import { namesOf, type Position, type Renovation } from './renovation'
import type { StageName } from './stages'

type Row = RecordRow<Renovation>
export interface Section {
  title: Text
  rows: Row[]
}

const always = () => true
const required = { isRequired: always }
/** If only the sign is renovated, the shop's location doesn't matter. */
const isOnlySign = ({ positions }: Renovation) => positions.length === 1 && Number(positions[0].itemValue) === 2
const hasPlace = (record: Renovation) => !isOnlySign(record)

const positionOf = ({ itemName, itemValue }: SelectRow) => ({ itemName, itemValue }) as unknown as Position

/** The shop, the reason and the place of the renovation. A store's user can only apply for that store. */
function applicationRows(): Row[] {
  const { isStore } = useScope()
  const isLocked = () => isStore
  return [
    {
      ...treeRow<Renovation>({
        label: ['Ou', '组织'],
        title: ['selectOuTips', '选组织'],
        field: 'ouId',
        name: 'ouName',
        tree: () => trees.organisations({ ouType: 2 }),
        clears: { shopId: '', shopName: '' },
        missing: ['ouMissing', '请选择组织'],
        ...required,
      }),
      isLocked,
    },
    {
      kind: 'pick',
      field: 'shopId',
      label: ['Shop', '店铺'],
      name: 'shopName',
      missing: ['shopMissing', '请选择店铺'],
      ...required,
      isLocked,
      request: ({ ouId }) => ({
        key: 'shopId',
        control: 'shop',
        params: { RouteName: 'shop', filter: '', ouIds: ouId ? [ouId] : [] },
      }),
      take: ({ id, shopName }) => ({ shopId: Number(id), shopName: String(shopName) }),
    },
    {
      kind: 'text',
      field: 'billTypeName',
      label: ['renovationType', '装修类型'],
      missing: ['renovationTypeMissing', '请选择装修类型'],
      ...required,
      isLocked: always,
    },
    {
      kind: 'pick',
      field: 'renovationCauseName',
      label: ['renovationCause', '装修原因'],
      name: 'renovationCauseName',
      missing: ['renovationCauseMissing', '请选择装修原因'],
      ...required,
      request: () => dictRequest('renovationCause', '装修原因', 'renovateReason'),
      take: ({ itemValue, itemName }) => ({
        renovationCause: itemValue as number,
        renovationCauseName: String(itemName),
      }),
    },
    {
      kind: 'picks',
      field: 'renovationPositionName',
      label: ['renovationPosition', '装修位置'],
      name: 'renovationPositionName',
      missing: ['renovationPositionMissing', '请选择装修位置'],
      ...required,
      isShown: ({ billType }) => billType === 2,
      request: ({ positions }) => ({
        ...dictRequest('renovationPosition', '装修位置', 'renovatePosition'),
        multiple: true,
        ticked: positions as unknown as SelectRow[],
      }),
      take(rows) {
        const positions = rows.map(positionOf)
        const renovationPosition = positions.map(({ itemValue, itemName }) => `${itemValue}:${itemName}`).join(',')
        const positionFields = { positions, renovationPosition, renovationPositionName: namesOf(positions) }
        return isOnlySign(positionFields as Renovation)
          ? { ...positionFields, adAreaId: '', adAreaName: '', shopArea: '', shopAddress: '' }
          : positionFields
      },
    },
    {
      kind: 'own',
      field: 'adAreaId',
      label: ['adArea', '行政地区'],
      view: AreaRow,
      textOf: ({ adAreaName }) => adAreaName,
      isShown: hasPlace,
      props: (record) => ({
        required: needsArea(record),
        load: () => chainBasicData<Area[]>('AdAreaManagement/getTree'),
      }),
    },
    {
      kind: 'text',
      field: 'shopAddress',
      label: ['shopAddress', '店铺地址'],
      missing: ['shopAddressMissing', '请填写店铺地址'],
      ...required,
      isShown: hasPlace,
    },
    {
      kind: 'text',
      field: 'shopArea',
      label: ['shopAreaSize', '店铺面积'],
      missing: ['shopAreaMissing', '请填写店铺面积'],
      ...required,
      isShown: hasPlace,
      number: { min: 0, max: 999_999, decimalLen: 2 },
    },
  ]
}

/** The rows that the later documents copy from the application. They can't be changed there. */
const copiedRows: Row[] = (
  [
    ['Ou', '组织', 'ouName'],
    ['Shop', '店铺', 'shopName'],
    ['renovationType', '装修类型', 'billTypeName'],
    ['renovationCause', '装修原因', 'renovationCauseName'],
    ['renovationPosition', '装修位置', 'renovationPositionName'],
    ['adArea', '行政地区', 'adAreaName'],
    ['shopAddress', '店铺地址', 'shopAddress'],
    ['shopAreaSize', '店铺面积', 'shopArea'],
  ] as const
).map(([key, label, field]) => ({
  kind: 'text',
  field,
  label: [key, label],
  isLocked: always,
  isShown: (record) => !!record[field],
}))

const remark: Section = {
  title: ['remark', '备注'],
  rows: [{ kind: 'text', long: true, field: 'remark', label: ['remark', '备注'] }],
}
const baseTitle: Text = ['baseInformation', '基础信息']
const base: Section = { title: baseTitle, rows: copiedRows }

/** The photos stand on cards of their own. */
export const photosRow: Row = { kind: 'pictures', field: 'attachments', label: ['photos', '照片'] }

export function sectionsOf(stage: StageName): Section[] {
  if (stage === 'plan') return [base, remark]
  if (stage === 'acceptance') {
    const forSending = { ...required, mayClear: true }
    const dates: Row[] = [
      {
        kind: 'date',
        field: 'startTime',
        label: ['renovationStart', '开始装修日期'],
        missing: ['renovationStartMissing', '请选择开始装修日期'],
        ...forSending,
      },
      {
        kind: 'date',
        field: 'shelfTime',
        label: ['shelfInstallation', '货柜货架安装日期'],
        missing: ['shelfInstallationMissing', '请选择货柜货架安装日期'],
        ...forSending,
      },
    ]
    return [base, { title: ['renovationDates', '装修日期'], rows: dates }, remark]
  }
  const contact: Row[] = [
    { kind: 'text', field: 'manager', label: ['contactPerson', '联系人'] },
    { kind: 'text', field: 'phone', label: ['contactPhone', '联系电话'], type: 'tel' },
    { kind: 'text', field: 'mobile', label: ['contactMobile', '手机号'], type: 'tel' },
  ]
  return [
    { title: baseTitle, rows: applicationRows() },
    { title: ['contactInformation', '联系人信息'], rows: contact },
    remark,
  ]
}
