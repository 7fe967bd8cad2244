import { serviceUrl } from '@/api'
import type { ListKind } from '@/lists'
import { askReport, assumed } from '@/reports/question'
import { asker } from '@/reports/whose'
import { dictRequest } from '@/select'
import { useScope } from '@/store'

interface Query {
  RouteName: string
  memberCenterOuid: string
  OuName: string
  ouids: string
  channelIds: number[]
  shopName: string
  cardCodeOrMobile: string
  exchName: string
  exchTypeid: number[]
  exchTypeidVal: string
  createTimeBegin: Date | ''
  createTimeEnd: Date | ''
  productCode: string
  customerId?: number
  [unused: string]: unknown
}
export interface Redemption {
  id: number
  exchName: string
  exchTypeid: number
  exchTypeidTValue: string
  exchQty: number
  /** 2 takes points, 1 returns them. */
  changeTypeId: number
  integral: number
  extraAmount: number
  memberName: string
  mobile: string
  channelName: string
  createdTime: string
}

/** The gifts that members have got for their points, and where. */
export const redemptions: ListKind<Query, Redemption> = {
  texts: 'ReportQuery',
  pageFields: ['SkipCount', 'MaxResultCount'],
  ask: (body, { signal }) =>
    askReport('crmPort', 'CrmIntegralExchangeRecordManagement/GetIntegralExchangeRecorde', body, {
      signal,
      lock: { shop: 'channelIds', customer: 'customerId' },
    }),
  query() {
    const { ouId, ouName } = useScope()
    const { isStore, isCustomer, shop, customerId } = asker()
    const ownShop = isStore && shop
    return {
      RouteName: 'PointsRedemptionRecord',
      memberCenterOuid: String(ouId),
      OuName: ouName,
      ouids: String(ouId),
      channelIds: ownShop ? [ownShop.id] : [],
      shopName: ownShop ? ownShop.name : '',
      cardCodeOrMobile: '',
      exchName: '',
      exchTypeid: [],
      exchTypeidVal: '',
      gradeIds: '',
      platformId: '',
      platformName: '',
      productCode: '',
      skuBarcode: '',
      createTime: [],
      createTimeBegin: '',
      createTimeEnd: '',
      queryType: 1,
      billCode: '',
      productName: '',
      sourecBillCode: '',
      exchtaticId: '',
      sorting: '',
      ...(isCustomer && { customerId }),
    }
  },
  sentFields: ({ createTimeBegin, createTimeEnd, ...query }) => ({
    ...query,
    createTimeBegin,
    createTimeEnd,
    createTime: createTimeBegin ? [createTimeBegin, createTimeEnd] : [],
  }),
  search: [{ field: 'cardCodeOrMobile', text: ['cardOrMobile', '会员卡号或手机号'] }],
  filters: [
    { kind: 'dates', label: ['redeemedOn', '兑换时间'], from: 'createTimeBegin', to: 'createTimeEnd' },
    {
      kind: 'pick',
      key: 'outOu',
      label: ['Ou', '组织'],
      ids: 'ouids',
      names: 'OuName',
      required: true,
      isLocked: () => asker().isStore || asker().isCustomer,
      request: (_query, { t }) => ({
        key: 'outOu',
        title: t('SelectOu', '选组织'),
        label: 'ouName',
        value: 'id',
        childrenKey: 'children',
        type: 'get',
        queryKey: 'ouName',
        multiple: false,
        params: { ouType: 2 },
        url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
      }),
      take: ([row]) => ({ ouids: String(row.key), OuName: String(row.name), channelIds: [], shopName: '' }),
    },
    {
      kind: 'pick',
      key: 'channelIds',
      label: ['shop', '店铺'],
      ids: 'channelIds',
      names: 'shopName',
      isLocked: () => asker().isStore,
      request: ({ ouids }, { t }) => ({
        key: 'channelIds',
        title: t('chooseStore', '选店铺'),
        leftProp: 'shopCode',
        rightProp: 'shopName',
        type: 'post',
        queryKey: 'SearchKey',
        multiple: false,
        url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
        params: {
          routeName: 'PointsRedemptionRecord',
          ouIdList: [Number(ouids)],
          customerSupplierId: asker().isCustomer ? asker().customerId : 0,
          SearchKey: '',
          opAreaIds: [],
        },
      }),
      take: ([row]) => ({ channelIds: [Number(row.id)], shopName: String(row.shopName) }),
    },
    {
      kind: 'pick',
      key: 'exchTypeid',
      label: ['exchangeType', '兑换类型'],
      ids: 'exchTypeid',
      names: 'exchTypeidVal',
      request: (_query, { t }) =>
        dictRequest('exchTypeid', t('chooseExchangeType', '选兑换类型'), assumed.exchangeTypes),
      take: ([row]) => ({ exchTypeid: [Number(row.itemValue)], exchTypeidVal: String(row.itemName) }),
    },
    { kind: 'text', label: ['redeemedFor', '兑换内容'], field: 'exchName' },
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
  ],
  empty: ['nothingRedeemed', '没有积分兑换'],
}
