import { showError, type Text } from '@/api'
import { chainDocuments, chainListRequest, pickFilter, progressTabs, userFilters } from '@/chain'
import { GET_DAY } from '@/common'
import type { ListContext, ListKind } from '@/lists'
import { treeFilter, trees } from '@/masterData'
import { pageAddress, withLoading } from '@/platform'
import type { SelectRow } from '@/select'
import { useScope } from '@/store'
import { areasOfNewStores } from './newStore'

export interface ListedStore {
  id: number
  preShopName: string
  preShopCode: string
  status?: number
  ouName?: string
  preShopAddress?: string
  preOpeningDate?: string
}

interface Query {
  ouIds: number[]
  ouNames: string
  preShopIds: number[]
  preShopNames: string
  opAreaIds: number[]
  areaNames: string
  creatorIds: number[]
  creatorNames: string
  checkIds: number[]
  checkerNames: string
  adAreaIds: number[]
  basShopIds: number[]
  statuses: number[]
  startTime: Date | ''
  endTime: Date | ''
  businessStatuses?: number[]
  preShopName?: string
  preShopCode?: string
  billCode?: string
}
const folder = '/pages/BasicData/BasicMoudle/goodsData/preOpeningStore'
const names = ['ouNames', 'preShopNames', 'areaNames', 'creatorNames', 'checkerNames']
const isFixed = ({ scope }: ListContext) => scope.isStore

async function storesOf(ouIds: number[]) {
  try {
    const { data } = await withLoading('加载中', () =>
      chainDocuments('PreOpeningShop').post<{ data?: SelectRow[] | null }>('/bas/pre/shop/query', {
        ouIds,
        pageRequest: { page: 1, size: 999 },
      }),
    )
    return {
      key: 'store',
      title: '选店铺',
      multiple: true,
      options: data?.data ?? [],
      leftProp: 'preShopCode',
      rightProp: 'preShopName',
    }
  } catch (error) {
    return void showError(error)
  }
}

/** Stores that organisations are about to open. */
export const newStores: ListKind<Query, ListedStore> = {
  ...chainListRequest('PreOpeningShop', '/bas/pre/shop/query'),
  texts: 'BasicDataAPP',
  sentFields: (query) => Object.fromEntries(Object.entries(query).filter(([field]) => !names.includes(field))),
  query: ({ ouId, ouName }) => ({
    ouIds: [ouId],
    ouNames: ouName,
    startTime: GET_DAY(-7, 'begin'),
    endTime: GET_DAY(0, 'end'),
    adAreaIds: [],
    opAreaIds: [],
    areaNames: '',
    basShopIds: [],
    preShopIds: [],
    preShopNames: '',
    statuses: [],
    creatorIds: [],
    creatorNames: '',
    checkIds: [],
    checkerNames: '',
  }),
  tabs: progressTabs(4),
  search: [
    { field: 'preShopName', text: ['newStoreName', '店铺名称'] },
    { field: 'preShopCode', text: ['newStoreCode', '店铺编码'] },
    { field: 'billCode', text: ['BillCode', '单号'] },
  ],
  filters: [
    { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'startTime', to: 'endTime' },
    {
      ...treeFilter<Query>({
        key: 'ou',
        label: ['ownOu', '所属组织'] as Text,
        title: ['selectOuTips', '选组织'],
        ids: 'ouIds',
        names: 'ouNames',
        tree: () => trees.organisations({ ouType: 0 }),
      }),
      isLocked: isFixed,
    },
    pickFilter<Query>('store', ['Shop', '店铺'], ['preShopIds', 'preShopNames'], ['id', 'preShopName'], ({ ouIds }) =>
      storesOf(ouIds),
    ),
    treeFilter<Query>({
      key: 'area',
      label: ['BusinessArea', '业务地区'],
      title: ['SelectBusinessRegion', '选业务地区'],
      ids: 'opAreaIds',
      names: 'areaNames',
      tree: ({ ouIds }) => areasOfNewStores(ouIds.length ? ouIds : [useScope().ouId]),
    }),
    ...userFilters<Query>({ status: 1 }).reverse(),
  ],
  detail: (id, _context, row) =>
    row
      ? pageAddress(`${folder}/${[1, 2, 4].includes(Number(row.status)) ? 'reviewStore' : 'editStore'}`, { id })
      : `${folder}/addStore`,
  add: { ways: () => [{ text: ['Add', '新增'], address: `${folder}/addStore` }] },
}
