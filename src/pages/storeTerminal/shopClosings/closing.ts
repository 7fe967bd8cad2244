import { call, showError } from '@/api'
import { orNothing } from '@/changes'
import type { Application, ApplicationKind } from '@/storeTerminal'

/** A shop that is to be closed. */
export interface Closing extends Application {
  shopId: number
  planCloseShopDate: string
  brandTime: string
  transferShopId: number | ''
  closeShopReqAtts: object[]
  /** Facts about the shop that are only shown, and never sent. */
  'shop.shopName': string
  'shop.shopAddress': string
  'shop.transferShopName'?: string
}
interface Shop {
  id: number
  ouId: number
  shopName: string
  shopAddress?: string
  shopPropertys?: { propertyCode: string; propertyValueCode: string }[] | null
}

const getShopInfo = async (id: number) => {
  const shop = await call.get<Shop>('basicPort', 'ShopManagement/Get', { id })
  return {
    shop,
    shown: {
      shopId: Number(shop.id),
      ouId: Number(shop.ouId),
      'shop.shopName': shop.shopName,
      'shop.shopAddress': shop.shopAddress ?? '',
    },
  }
}

/** The shop of a saved closing. If the shop was deleted, or the user may not see it, the rest is still shown. */
const knownShop = async (id: number): Promise<Partial<Closing>> =>
  (await orNothing(getShopInfo(id)))?.shown ?? { 'shop.shopName': '-', 'shop.shopAddress': '' }

/** The name of the shop; "-" for users who may not see it. */
const nameOf = (id: number) =>
  call.get<Shop>('basicPort', 'ShopManagement/Get', { id }, { quiet: true }).then(
    ({ shopName }) => shopName,
    () => '-',
  )

/** The facts about the shop for a new closing, which can't be saved before they are loaded. */
async function loadShopFacts(shopId: number): Promise<Partial<Closing>> {
  const [{ shop, shown: shownFields }, saleAmount] = await Promise.all([
    getShopInfo(shopId),
    orNothing(
      call.post<number>('retailPort', 'SdOnDutyInquiry/GetShopOrCustomerShopActualPayamount', { shopId }),
      showError,
    ),
  ])
  return {
    ...shownFields,
    saleAmount: saleAmount ?? 0,
    monthRent: Number(shop.shopPropertys?.find(({ propertyCode }) => propertyCode === 'DPZJ')?.propertyValueCode) || 0,
  }
}

const always = () => true
export function closing(shopId: number): ApplicationKind<Closing> {
  let shopFacts: Partial<Closing> = {}
  return {
    service: 'CloseShopReqManager',
    moduleUrl: 'cancellingApplyPage',
    title: ['cancellingApply', '闭店申请'],
    attachments: { field: 'closeShopReqAtts', ownerField: 'terminateReqId' },
    async prepare() {
      if (shopId) shopFacts = await loadShopFacts(shopId)
    },
    blank: () => ({
      ouId: 0,
      shopId: 0,
      saleAmount: 0,
      totalBusinessDay: 0,
      monthRent: 0,
      closeShopReason: '',
      planCloseShopDate: '',
      brandTime: '',
      transferShopId: 0,
      closeShopReqAtts: [],
      id: 0,
      'shop.shopName': '',
      'shop.shopAddress': '',
      ...shopFacts,
    }),
    complete: async (record) => ({
      ...(await knownShop(record.shopId)),
      'shop.transferShopName': record.transferShopId ? await nameOf(record.transferShopId) : '',
      closeShopReqAtts: record.closeShopReqAtts ?? [],
    }),
    nameOf: (record) => record['shop.shopName'],
    alike: (record) => ({ shopIds: [record.shopId] }),
    rows: () => [
      {
        kind: 'date',
        label: ['planCloseShopDate', '撤店日期'],
        field: 'planCloseShopDate',
        isRequired: always,
        missing: ['planCloseMissing', '撤店日期不能为空'],
      },
      {
        kind: 'date',
        label: ['brandTime', '品牌标识拆除截止日期'],
        field: 'brandTime',
        isRequired: always,
        missing: ['brandTimeMissing', '品牌标识拆除截止日期不能为空'],
      },
      {
        kind: 'text',
        label: ['closeShopReason', '撤店原因'],
        field: 'closeShopReason',
        long: true,
        isRequired: always,
        missing: ['closeReasonMissing', '撤店原因不能为空'],
      },
      {
        kind: 'pick',
        label: ['transferShop', '转让店铺'],
        field: 'transferShopId',
        name: 'shop.transferShopName',
        request: ({ ouId }, t) => ({
          key: 'transferShopId',
          control: 'shop',
          title: t('transferShop', '转让店铺'),
          params: { ouIds: [ouId], RouteName: 'cancellingApplyPage', status: 1 },
        }),
        take: ({ id, shopName }) => ({ transferShopId: Number(id), 'shop.transferShopName': String(shopName) }),
      },
      {
        kind: 'text',
        label: ['totalBusinessDay', '营业天数'],
        field: 'totalBusinessDay',
        number: { integerLen: 6, decimalLen: 0 },
      },
      { kind: 'text', label: ['monthRent', '月租金'], field: 'monthRent', number: { integerLen: 9, decimalLen: 2 } },
    ],
  }
}
