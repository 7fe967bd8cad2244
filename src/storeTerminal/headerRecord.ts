import { call, serviceUrl, type Text } from '@/api'
import { placeRow } from '@/masterData'
import { dialogs, toast } from '@/platform'
import { gatherRow, ownFields, spreadRow, type RecordKind, type RecordRow } from '@/records'
import { GET_DAY, pick } from '@/common'
import { useScope } from '@/store'
import { classCodes } from './finance'
import type { RequestHeader } from './header'
import { noDate, requestKinds, type MenuUrl } from './kinds'
import { requestLines, sentLine, type RequestLine } from './lines'
import { materialTerms, priceProps, propSearch } from './props'
import { consigneeFields, noConsignee, shopDetails, shopRequest, type Consignee } from './shops'

type Row = RecordRow<RequestHeader>
const always = () => true
const noCustomer: Text = ['storeCustomerMissing', '店铺关联的客户为空，请维护店铺资料的对应客户，才可保存单据']

export const consigneeRows: Row[] = [
  { kind: 'text', label: ['Contact', '联系人'], field: 'reqConsignee.consignee', isRequired: always },
  {
    kind: 'text',
    label: ['cellPhoneNumber', '联系人电话'],
    field: 'reqConsignee.consigneePhone',
    type: 'tel',
    isRequired: always,
  },
  placeRow<RequestHeader>('reqConsignee', ['addressRequired', '地址必填']),
  { kind: 'text', label: ['Address', '地址'], field: 'reqConsignee.completeAddress', long: true, isRequired: always },
]

/** The consignee's data are fields of the record while it is edited. */
export const spreadConsignee = (header: RequestHeader): RequestHeader => ({
  ...header,
  ...spreadRow('reqConsignee', { ...noConsignee(), ...header.reqConsignee }),
})
/** The service needs the address twice: as a record, and in the header's own fields. */
export function gatherConsignee(record: RequestHeader) {
  const edited = gatherRow('reqConsignee', record) as unknown as Consignee
  const address = pick(edited, consigneeFields) as Omit<Consignee, 'propMatReqId'>
  const { adAreaId: _chosen, ...own } = ownFields(record) as object as RequestHeader & { adAreaId?: number }
  return { ...own, ...address, reqConsignee: { ...record.reqConsignee, ...address } }
}

const materialTypes = [
  { value: 1, text: ['Standardmaterial', '标准物料'] as Text },
  { value: 2, text: ['NoStandardmaterial', '非标准物料'] as Text },
]

function rows(menuUrl: MenuUrl): Row[] {
  const { isStore } = useScope()
  const { pageKey } = requestKinds[menuUrl]
  return [
    { kind: 'text', label: ['Ou', '组织'], field: 'ouName', isLocked: always },
    {
      kind: 'pick',
      label: ['Shop', '店铺'],
      field: 'shopId',
      name: 'shopName',
      isRequired: always,
      isLocked: () => isStore,
      request: ({ ouId }, t) => shopRequest('shopId', pageKey, ouId, t('REPORT002', '选店铺')),
      async take({ id, shopName, shopCode }, { shopId, customerId }) {
        const details = await shopDetails(String(shopCode), pageKey)
        if (!details?.customerId) toast(noCustomer[1])
        return {
          // Without a customer, the same shop counts as a new choice, since it may have got its customer meanwhile.
          ...((customerId || Number(shopId) !== Number(id)) && { shopId: Number(id) }),
          shopName: String(shopName),
          shopCode: String(shopCode),
          customerId: 0,
          customerName: '',
          ...details,
          ...(details && spreadRow('reqConsignee', details.reqConsignee)),
        }
      },
    },
    {
      kind: 'text',
      label: ['Client', '客户'],
      field: 'customerName',
      isLocked: always,
      isRequired: always,
      missing: noCustomer,
    },
    {
      kind: 'pick',
      label: ['fiscalClassName', '账务类别'],
      field: 'financeClassId',
      name: 'financeClassName',
      request({ ouId, systemParams }, t) {
        if (!systemParams?.length) return void toast(t('PlesasSetFinClass', '请先设置当前组织账务类别'))
        return {
          key: 'financeClassId',
          title: t('selectFinanceClass', '选账务类别'),
          type: 'post',
          url: serviceUrl('basicPort', 'FinanceClass/GetFinances'),
          leftProp: 'fclassCode',
          rightProp: 'fclassName',
          params: { ouIds: [ouId], fclassCodes: systemParams.map(({ paraValue }) => paraValue), searchType: 1 },
        }
      },
      take: ({ id, fclassName }) => ({ financeClassId: Number(id), financeClassName: String(fclassName) }),
    },
    // Existing lines are either standard or made to order, so this can't change any more.
    {
      kind: 'choice',
      label: ['materialType', '物料类型'],
      field: 'materialType',
      choices: materialTypes,
      isShown: () => menuUrl === 'materialReq',
      isLocked: ({ id, totalCount }) => !!id && !!totalCount,
    },
    ...consigneeRows,
    { kind: 'text', label: ['remark', '备注'], field: 'reamrk', long: true },
  ]
}

/** The page of a request's header. `passedHeader` comes from the opening page. */
export function headerRecord(menuUrl: MenuUrl, passedHeader: RequestHeader): RecordKind<RequestHeader> {
  const kind = requestKinds[menuUrl]
  const bodyOf = (record: RequestHeader) => {
    const { receiptDate, openingDate, ...header } = gatherConsignee(record)
    return { ...header, receiptDate: receiptDate || noDate, openingDate: openingDate || noDate }
  }
  const areProps = menuUrl === 'stPropApplicationForm'
  /** The existing lines at the prices of the new customer. Materials without such a price keep their former price. */
  async function reprice(lines: RequestLine[], record: RequestHeader) {
    if (areProps) return priceProps(lines, await propSearch(record, []))
    const { ouId, customerId } = record
    const pricedLines = materialTerms(ouId, customerId).then((terms) =>
      priceProps(lines, { ouId, customerId: Number(customerId), ...terms }),
    )
    return (await pricedLines.catch(() => [])).filter(({ payPrice }) => payPrice)
  }
  /** The customer whose prices apply to the request's lines. */
  let payerId: number | undefined
  return {
    blank: () => spreadConsignee(passedHeader),
    async load(id) {
      const header = await call.post<RequestHeader>('storeterminal', `${kind.service}/Get`, { id })
      payerId ??= Number(header.customerId)
      // Only the request's own page knows how many lines it has.
      return spreadConsignee({
        ...header,
        totalCount: passedHeader.totalCount,
        systemParams: await classCodes(kind, header.ouId),
      })
    },
    create: (record) => call.post('storeterminal', `${kind.saving}/Create`, bodyOf(record)),
    async update(record) {
      const needsNewPrices = menuUrl !== 'StoreDecoration' && Number(record.customerId) !== payerId
      const lines = needsNewPrices ? await requestLines(kind.listing, record.id) : []
      const repricedLines = lines.length ? await reprice(lines, record) : []
      const answer = await call.put('storeterminal', `${kind.saving}/Update`, bodyOf(record))
      if (repricedLines.length)
        try {
          await call.post('storeterminal', `${kind.service}/AddOrUpdateReqDtl`, {
            reqObjLst: repricedLines.map((line) => sentLine({ ...line, shopId: Number(record.shopId) }, areProps)),
            id: record.id,
          })
        } catch (error) {
          // The next save of this page asks for the prices again, but no other page does.
          void dialogs.alert('店铺已改，但明细可能还是原来的价格。离开前请再保存一次。')
          throw error
        }
      payerId = Number(record.customerId)
      return answer
    },
    /** The shop's recent requests that aren't audited yet, not only today's: one may have been sent before midnight. */
    async alike({ ouId, shopId }) {
      const { items } = await call.post<{ items: { id: number }[] | null }>(
        'storeterminal',
        `${kind.service}/GetList`,
        {
          RouteName: kind.pageKey,
          billCode: '',
          ouIds: [ouId],
          shopIds: [shopId],
          createdIds: [],
          stageStatusIds: [],
          createStartTime: GET_DAY(-6, 'begin'),
          createEndTime: GET_DAY(0, 'end'),
          billStatus: 1,
          isReject: false,
          SkipCount: 0,
          MaxResultCount: 50,
        },
      )
      return (items ?? []).map(({ id }) => id)
    },
    rows: rows(menuUrl),
  }
}
