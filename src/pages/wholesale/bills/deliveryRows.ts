import { showError } from '@/api'
import { toast } from '@/platform'
import type { RecordRow } from '@/records'
import { dictRequest, logisticsRequest, type SelectRequest } from '@/select'
import type { SaleKind } from './kinds'
import { customerAddresses, stockAddresses } from './masterData'
import { deliveryFrom, type Address, type SaleHeader } from './saleHeader'

/** The possible destinations of goods: a customer's addresses, or those of the warehouse for returned goods. */
async function getReceiverOptions({ delivery }: SaleKind, { customerId, stockId }: SaleHeader): Promise<Address[]> {
  return delivery?.isToStock ? stockAddresses(stockId) : customerAddresses(Number(customerId))
}

async function receiverRequest(kind: SaleKind, header: SaleHeader): Promise<SelectRequest | undefined> {
  try {
    const options = (await getReceiverOptions(kind, header)).map((address, id) => ({
      ...address,
      id,
      text: `${address.contactPerson ?? ''} ${address.completeAddress ?? ''}`,
    }))
    if (options.length) return { key: '', title: '选送货信息', options, rightProp: 'text' }
    toast('没有送货信息，请直接填写')
  } catch (error) {
    showError(error)
  }
}

/** The rows for the delivery record in the header: who receives the goods, where, and how they are sent. */
export function deliveryRows(kind: SaleKind, header: SaleHeader): RecordRow<Address>[] {
  const { key, contact, phone } = kind.delivery!
  return [
    {
      kind: 'pick',
      label: ['receivingInfo', '送货信息'],
      field: 'receivingInfo',
      name: contact,
      request: () => receiverRequest(kind, header),
      take: (row) => deliveryFrom(kind, header, row)[key] as Address,
    },
    { kind: 'text', label: ['consigneeName', '联系人'], field: contact },
    { kind: 'text', label: ['consigneePhone', '联系电话'], field: phone, type: 'tel' },
    {
      kind: 'pick',
      label: ['modeTransport', '运输方式'],
      field: 'transportMethodId',
      name: 'transportMethodName',
      request: () => dictRequest('', '运输方式', 'TransportMethod'),
      take: ({ itemValue, itemName }) => ({ transportMethodId: itemValue, transportMethodName: itemName }),
    },
    {
      kind: 'pick',
      label: ['logisticsCompany', '物流公司'],
      field: 'logisticsId',
      name: 'logisticsName',
      request: () => logisticsRequest('', kind.pageKey, header.stockOuId),
      take: ({ id, contactName }) => ({ logisticsId: id, logisticsName: contactName }),
    },
    { kind: 'areaNames', label: ['area', '省市区'], field: 'adAreaLevel1' },
    { kind: 'text', label: ['completeAddress', '详细地址'], field: 'completeAddress', long: true },
  ]
}
