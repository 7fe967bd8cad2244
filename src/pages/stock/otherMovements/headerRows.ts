import { receivingInfo } from '@/bills/header'
import type { RecordRow } from '@/records'
import { chosenText, dictRequest, logisticsRequest, textsRequest } from '@/select'
import { consigneeRequest, counterpartOf, counterpartRequest, counterparts, takeCounterpart } from './counterparts'
import type { OtherKind } from './kinds'
import type { OtherHeader } from './otherBill'

type Row = RecordRow<OtherHeader>

const dictionary = (label: Row['label'], field: keyof OtherHeader, name: keyof OtherHeader, dictName: string): Row => ({
  kind: 'pick',
  label,
  field,
  name,
  request: () => dictRequest('', label[1], dictName),
  take: ({ itemValue, itemName }) => ({ [field]: itemValue, [name]: itemName }),
})

/** Where goods go to, and how. */
const sending = (route: string): Row[] => [
  {
    kind: 'pick',
    label: ['consignee', '收货信息'],
    field: 'choice.consignee',
    name: 'receiverName',
    isShown: (header) => !!counterpartOf(header)?.addresses && !!header.sourceObjectId,
    request: consigneeRequest,
    take: (row) => receivingInfo([row]),
  },
  { kind: 'text', label: ['receiverName', '收货人'], field: 'receiverName' },
  { kind: 'text', label: ['receiverPhone', '收货电话'], field: 'receiverPhone', type: 'tel' },
  { kind: 'area', label: ['area', '所在地区'], field: 'adAreaLevel1' },
  { kind: 'text', label: ['completeAddress', '收货地址'], field: 'completeAddress', long: true },
  dictionary(['modeTransport', '运输方式'], 'transportModeId', 'transportModeName', 'TransportMethod'),
  {
    kind: 'pick',
    label: ['logisticsCompany', '物流公司'],
    field: 'logisticsId',
    name: 'logisticsName',
    request: ({ outOuId }) => logisticsRequest('', route, outOuId as number),
    take: ({ id, contactName }) => ({ logisticsId: id as number, logisticsName: contactName as string }),
  },
]

const counterpartNames = Object.fromEntries(counterparts.map(({ id, name }) => [id, name]))

/** All of a header but its organisation and warehouse, which can only be changed on the bill itself. */
export function headerRows({ pageKey: route, side, billTypes }: OtherKind): Row[] {
  const isSending = side === 'out'
  const prefix = isSending ? 'otherOut' : 'otherIn'
  /** The address is removed together with its counterpart. */
  const withoutCounterpart = ({ sourceObjectId }: OtherHeader) => ({
    sourceObjectId: '',
    sourceObjectName: '',
    ...(isSending && !!sourceObjectId && receivingInfo()),
  })
  return [
    { kind: 'date', label: ['BillDate', '开单日期'], field: 'billDate', isRequired: () => true },
    { kind: 'text', label: ['ManualCode', '手工单号'], field: 'manualCode' },
    dictionary(
      isSending ? ['otherOutType', '出库类型'] : ['otherInType', '入库类型'],
      `${prefix}Typeid`,
      `${prefix}TypeName`,
      isSending ? 'INV_OtherOutType' : 'INV_OtherInType',
    ),
    ...(billTypes
      ? [dictionary(['billType', '单据类型'], `${prefix}Billtypeid`, `${prefix}BilltypeName`, billTypes)]
      : []),
    {
      kind: 'pick',
      label: ['sourceObjectType', '往来类型'],
      field: 'sourceObjectTypeid',
      name: ({ sourceObjectTypeid: id, sourceObjectTypeName: stored }, t) =>
        chosenText(counterpartNames, id, t) || stored,
      alsoClears: (header) => ({ sourceObjectTypeName: '', ...withoutCounterpart(header) }),
      request: (_header, t) => textsRequest(['sourceObjectType', '往来类型'], counterpartNames, t),
      // The bill tells the type by its Chinese name, too.
      take: ({ id }, header) => ({
        sourceObjectTypeid: id,
        sourceObjectTypeName: counterpartNames[Number(id)][1],
        ...withoutCounterpart(header),
      }),
    },
    {
      kind: 'pick',
      label: ['sourceObject', '往来对象'],
      field: 'sourceObjectId',
      name: 'sourceObjectName',
      isShown: (header) => !!counterpartOf(header),
      isRequired: () => true,
      request: (header) => counterpartRequest(header, route),
      take: (row, header) => takeCounterpart(row, header, isSending),
    },
    {
      kind: 'pick',
      label: ['dept', '部门'],
      field: 'deptId',
      name: 'deptName',
      request: ({ outOuId, inOuId }) => ({
        key: '',
        control: 'dept',
        params: { routeName: route, ouId: isSending ? outOuId : inOuId },
      }),
      take: ({ id, deptName }) => ({ deptId: id, deptName }),
    },
    ...(isSending ? sending(route) : []),
    { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
  ]
}
