import { serviceUrl } from '@/api'
import { serverTime } from '@/common'
import { ownCustomerId } from '@/finance'
import type { RecordRow } from '@/records'
import type { SelectRequest } from '@/select'

/** The shop and the month that a record's targets are for. */
export interface Head {
  ouId: number
  ouName: string
  shopId: number
  shopName: string
  brandId: number
  brandName: string
  year: number
  /** 1 to 12. */
  month: number
}

const routeName = 'monthlyShopPerformanceTarget'
const paging = { SkipCount: 0, MaxResultCount: 20 }

/** The rows for shop and month. They are locked in a stored record. */
export const headRows = ({ isNew, isStore }: { isNew: boolean; isStore: boolean }): RecordRow<Head>[] => [
  {
    kind: 'pick',
    label: ['OuName', '组织'],
    field: 'ouId',
    name: 'ouName',
    isRequired: () => true,
    isLocked: () => !isNew || isStore,
    request: (_head, t): SelectRequest => ({
      key: 'outOu',
      title: t('Ou', '选组织'),
      leftProp: 'ouCode',
      rightProp: 'ouName',
      type: 'get',
      queryKey: 'SearchKey',
      params: { OuType: 2, SearchKey: '', FilterStatus: false, ...paging, routeName },
      url: serviceUrl('basicPort', 'OuManagement/GetOusByTypePage'),
    }),
    take: ({ id, ouName }) => ({
      ouId: Number(id),
      ouName: String(ouName),
      shopId: 0,
      shopName: '',
      brandId: 0,
      brandName: '',
    }),
  },
  {
    kind: 'pick',
    label: ['shop', '店铺'],
    field: 'shopId',
    name: 'shopName',
    isRequired: () => true,
    missing: ['chooseStoreFirst', '请先选择店铺'],
    isLocked: () => !isNew || isStore,
    request: ({ ouId }, t): SelectRequest => ({
      key: 'shopId',
      title: t('chooseStore', '选店铺'),
      leftProp: 'shopCode',
      rightProp: 'shopName',
      type: 'post',
      queryKey: 'SearchKey',
      params: {
        routeName,
        ouIdList: [ouId],
        SearchKey: '',
        ShopTypeid: '',
        status: 1,
        customerSupplierId: ownCustomerId(),
        ...paging,
      },
      url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
    }),
    take: ({ id, shopName }) => ({ shopId: Number(id), shopName: String(shopName), brandId: 0, brandName: '' }),
  },
  {
    kind: 'pick',
    label: ['Brand', '品牌'],
    field: 'brandId',
    name: 'brandName',
    isLocked: ({ shopId }) => !isNew || !shopId,
    whileLocked: isNew ? ['chooseStoreFirst', '请先选择店铺'] : undefined,
    request: ({ shopId, ouId }, t): SelectRequest => ({
      key: 'brand',
      title: t('chooseBrand', '选品牌'),
      leftProp: 'brandCode',
      rightProp: 'brandName',
      type: 'post',
      queryKey: 'SearchKey',
      url: serviceUrl('basicPort', 'BrandManagement/GetAllForSelectPost'),
      params: {
        excludeIds: [],
        isMbBrandType: 0,
        brandIds: [],
        brandCodes: [],
        shopId,
        routeName,
        status: 1,
        ouId,
        SearchKey: '',
        dataPermission: true,
        ...paging,
      },
    }),
    take: ({ id, brandName }) => ({ brandId: Number(id), brandName: String(brandName) }),
  },
  {
    kind: 'choice',
    label: ['year', '年份'],
    field: 'year',
    isLocked: () => !isNew,
    choices: Array.from({ length: 6 }, (_, index) => serverTime().getFullYear() + 1 - index).map((value) => ({
      value,
      text: ['yearNumber', '{0}年', value],
    })),
  },
  {
    kind: 'choice',
    label: ['month', '月份'],
    field: 'month',
    isLocked: () => !isNew,
    choices: Array.from({ length: 12 }, (_, index) => ({
      value: index + 1,
      text: ['monthNumber', '{0}月', index + 1],
    })),
  },
]
