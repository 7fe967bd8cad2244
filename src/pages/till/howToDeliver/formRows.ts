import { call } from '@/api'
import type { Consignee } from '@/pos/delivery'
import type { Area, RecordRow } from '@/records'

type Row = RecordRow<Consignee> & { /** Says what is missing. */ message?: [key: string, text: string] }

const isRequired = () => true
const person: Row[] = [
  {
    kind: 'text',
    label: ['consigneeName', '联系人'],
    field: 'contactPerson',
    isRequired,
    message: ['PleaseName', '请输入姓名'],
  },
  {
    kind: 'text',
    label: ['consigneePhone', '联系电话'],
    field: 'mobile',
    type: 'tel',
    isRequired,
    message: ['PleaseEnterPhone', '请输入电话'],
  },
]
const areasOf = (id?: number) =>
  call.get<Area[] | null>('basicPort', 'AdAreaManagement/GetTreeByAreaId', id === undefined ? undefined : { id })

/** What must be known of a parcel, and of goods that the customer fetches. */
export const formRows: Record<Consignee['delivery'], Row[]> = {
  1: [
    ...person,
    {
      kind: 'areaNames',
      label: ['area', '省市区'],
      field: 'adAreaLevel1',
      areasOf,
      isRequired,
      message: ['PleaseEnterShippingAddress', '请输入收货地址'],
    },
    {
      kind: 'text',
      label: ['completeAddress', '详细地址'],
      field: 'completeAddress',
      long: true,
      isRequired,
      message: ['PleaseDetailedAddress', '请输入详细地址'],
    },
    { kind: 'text', label: ['Postage', '邮费'], field: 'posTage', number: { min: 0, decimalLen: 2 } },
  ],
  2: person,
}
