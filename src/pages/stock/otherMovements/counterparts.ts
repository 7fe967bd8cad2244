import { call, showError, type Text } from '@/api'
import { receivingInfo } from '@/bills/header'
import { toast } from '@/platform'
import type { SelectRequest, SelectRow } from '@/select'
import type { OtherHeader } from './otherBill'

/** The party that a bill is for or from. `addresses` asks where the goods should go. */
interface Counterpart {
  id: number
  name: Text
  /** The select page's name for this kind of record, and the field with a record's name. */
  control: string
  nameField: string
  /** Limits the choice to active records of the bill's organisation. `route` names the page whose rights count. */
  selectParams: (route: string, ouId: unknown) => object
  addresses?: (id: unknown, header: OtherHeader) => Promise<Address[] | null | undefined>
}

type Address = NonNullable<Parameters<typeof receivingInfo>[0]>[number]

const ofContact = (service: string) => async (id: unknown) => {
  const contact = await call.get<{ contactAddresses_ChildTable?: Address[] }>(
    'basicPort',
    `${service}/GetContactDetail`,
    { id },
  )
  return contact?.contactAddresses_ChildTable
}

export const counterparts: Counterpart[] = [
  {
    id: 1,
    name: ['shop', '店铺'],
    control: 'shop',
    nameField: 'shopName',
    selectParams: (RouteName) => ({ RouteName }),
    async addresses(_id, { stockId }) {
      if (!stockId) return undefined
      const stock = await call.get<{ basStockAddressBasic?: Address[] }>(
        'basicPort',
        'StockManagement/GetStockDetailsById',
        { stockId },
      )
      return stock?.basStockAddressBasic
    },
  },
  {
    id: 2,
    name: ['supplier', '供应商'],
    control: 'supplier',
    nameField: 'contactName',
    selectParams: (url) => ({ url, Status: 1 }),
    addresses: ofContact('ContactSupplierManagement'),
  },
  {
    id: 3,
    name: ['Client', '客户'],
    control: 'contact',
    nameField: 'contactName',
    selectParams: (url, ouId) => ({ url, ouId: ouId ? [ouId] : [], status: 1 }),
    addresses: ofContact('ContactCustomerManagement'),
  },
  {
    id: 5,
    name: ['dept', '部门'],
    control: 'dept',
    nameField: 'deptName',
    selectParams: (routeName, ouId) => ({ routeName, ouId }),
  },
  {
    id: 6,
    name: ['employee', '职员'],
    control: 'employee',
    nameField: 'employeeName',
    selectParams: (_route, ouId) => ({ OuId: ouId ? [ouId] : [], Status: 1 }),
  },
]

export const counterpartOf = ({ sourceObjectTypeid }: OtherHeader) =>
  counterparts.find(({ id }) => id === Number(sourceObjectTypeid))

export function counterpartRequest(header: OtherHeader, route: string): SelectRequest {
  const counterpart = counterpartOf(header)
  return {
    key: '',
    control: counterpart?.control,
    params: { ...counterpart?.selectParams(route, header.outOuId || header.inOuId || '') },
  }
}

/** Where the counterpart wants the goods. */
async function addressesOf(header: OtherHeader): Promise<Address[]> {
  const found = header.sourceObjectId ? await counterpartOf(header)?.addresses?.(header.sourceObjectId, header) : []
  return found ?? []
}

/** The fields that a bill takes over from its new counterpart. */
export async function takeCounterpart(row: SelectRow, header: OtherHeader, isSending: boolean) {
  const fields = {
    sourceObjectId: row.id,
    sourceObjectName: row[counterpartOf(header)!.nameField],
    stockId: row.stockId as number | undefined,
  }
  if (!isSending) return fields
  const addresses = await addressesOf({ ...header, ...fields }).catch((error): Address[] => {
    // If no address can be loaded, the user can type one.
    console.error(error)
    return []
  })
  // If the counterpart has no address, a typed one stays; but goods mustn't go to the address of the former counterpart.
  const isAnother = !!header.sourceObjectId && header.sourceObjectId !== row.id
  return { ...fields, ...((addresses.length || isAnother) && receivingInfo(addresses)) }
}

export async function consigneeRequest(header: OtherHeader): Promise<SelectRequest | undefined> {
  const addresses = await addressesOf(header).catch((error) => void showError(error))
  if (!addresses) return
  const options = addresses.map((address, id) => ({
    ...address,
    id,
    text: [address.contactPerson, address.completeAddress].join(' '),
  }))
  if (options.length) return { key: '', title: '选收货人', options, rightProp: 'text' }
  toast('往来对象没有收货信息，请直接填写')
}
