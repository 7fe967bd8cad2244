import { call, rowsFrom } from '@/api'
import type { Area, RecordRow } from '@/records'
import type { Consignee } from './consignee'

type Address = Pick<Consignee, 'contactPerson' | 'mobile' | 'adAreaLevel1' | 'completeAddress'>
const isRequired = () => true

/** The person who gets the goods, with all that the shop needs when they are picked up. */
export const personRows: RecordRow<Address>[] = [
  {
    kind: 'text',
    label: ['consigneeName', '联系人'],
    field: 'contactPerson',
    isRequired,
    missing: ['PleaseName', '请输入姓名'],
  },
  {
    kind: 'text',
    label: ['consigneePhone', '联系电话'],
    field: 'mobile',
    type: 'tel',
    isRequired,
    missing: ['PleaseEnterPhone', '请输入电话'],
  },
]

const areasOf = async (id?: number) =>
  rowsFrom(
    await call.get<Area[]>('basicPort', 'AdAreaManagement/GetTreeByAreaId', id === undefined ? undefined : { id }),
  )

/** Where a parcel goes. */
export const addressRows: RecordRow<Address>[] = [
  ...personRows,
  {
    kind: 'areaNames',
    label: ['area', '省市区'],
    field: 'adAreaLevel1',
    areasOf,
    isRequired,
    missing: ['PleaseEnterShippingAddress', '请输入收货地址'],
  },
  {
    kind: 'text',
    label: ['completeAddress', '详细地址'],
    field: 'completeAddress',
    long: true,
    isRequired,
    missing: ['PleaseDetailedAddress', '请输入详细地址'],
  },
]
