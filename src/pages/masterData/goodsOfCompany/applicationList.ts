import { showError, type Text } from '@/api'
import { statusText } from '@/bills/review'
import { chainListRequest } from '@/chain'
import { GET_DAY } from '@/common'
import type { ListKind, PickFilter } from '@/lists'
import { pageAddress, withLoading } from '@/platform'
import { namesOf, type SelectRequest, type SelectRow } from '@/select'
import { ownOu } from './application'
import { loadFilterForGoods } from './choosers'
import type { Application } from './goodsFormApi'

interface Query {
  categoryAliasIds: number[]
  classNames: string
  seriesIds: number[]
  seriesNames: string
  itemIds: number[]
  projectNames: string
  kindIds: number[]
  modelNames: string
  operationId: number | ''
  ouIds: number[]
  ouNames: string
  startTime?: Date | ''
  endTime?: Date | ''
  productCode: string
  productName?: string
  businessStatuses?: number[]
  statuses?: number[]
  isDesc: boolean
}
const folder = '/pages/BasicData/BasicMoudle/goodsData/ouGoods'

const filter = (
  key: string,
  label: Text,
  ids: keyof Query,
  names: keyof Query,
  name: string,
  request: () => Promise<Partial<SelectRequest> | undefined> | Partial<SelectRequest>,
): PickFilter<Query> => ({
  kind: 'pick',
  key,
  label,
  ids,
  names,
  formatNames: (all) => String(all[0] ?? '') + (all.length > 1 ? `+${all.length - 1}` : ''),
  async request() {
    const asked = await request()
    return asked && { key, title: `选${label[1]}`, multiple: true, page: `${folder}/filtrateSelect`, ...asked }
  },
  take: (rows: SelectRow[]) => ({
    [ids]: rows.map(({ id }) => Number(id)),
    [names]: namesOf(rows, name),
  }),
})
const makeOptionsRequest = (which: 'series' | 'project') => async () => {
  try {
    return {
      options: await withLoading('加载中', () => loadFilterForGoods(which)),
      queryKey: 'SearchKey',
      leftProp: 'propertyValueCode',
      rightProp: 'propertyValueName',
    }
  } catch (error) {
    return void showError(error)
  }
}

const state = (status: number) => ({
  text: [statusText(status).languageKey ?? '', statusText(status).name] as Text,
  fields: { statuses: [status] },
})
const all = { text: ['all', '全部'] as Text, fields: {} }

/** The chain's service returns all rows at once. */
const maxRows = 5000
const nameFields: (keyof Query)[] = ['classNames', 'seriesNames', 'projectNames', 'modelNames', 'ouNames']

function sentFields({ productCode, productName, ...query }: Partial<Query>) {
  const fields = Object.entries(query).filter(([field]) => !nameFields.includes(field as keyof Query))
  return {
    ...Object.fromEntries(fields),
    ...(productCode && { productCode, productCodes: [productCode] }),
    ...(productName && { productName }),
  }
}

export const applications: ListKind<Query, Application, unknown, { data: Application[] } | null> = {
  ...chainListRequest('goodsProductApprove', '/qz/product/application/query'),
  pageKey: undefined,
  texts: 'BasicDataAPP',
  pageSize: maxRows,
  sentFields,
  rows: (answer) => ({ items: answer?.data ?? [], hasMore: false }),
  query() {
    const { id, name } = ownOu()
    return {
      categoryAliasIds: [],
      classNames: '',
      seriesIds: [],
      seriesNames: '',
      itemIds: [],
      projectNames: '',
      kindIds: [],
      modelNames: '',
      operationId: '',
      ouIds: [id],
      ouNames: name,
      startTime: GET_DAY(-7, 'begin'),
      endTime: GET_DAY(0, 'end'),
      productCode: '',
      isDesc: true,
    }
  },
  tabs: [
    {
      text: ['toBeHandled', '待处理'],
      fields: { businessStatuses: [1, 2], statuses: [0, 3] },
      parts: [all, state(0), state(3)],
    },
    {
      text: ['beingHandled', '处理中'],
      fields: { businessStatuses: [1, 2], statuses: [1, 2] },
      parts: [all, state(1), state(2)],
    },
    {
      text: ['handled', '已处理'],
      fields: { businessStatuses: [3, 4], statuses: [4, 5] },
      parts: [all, state(4), state(5)],
    },
    { text: ['all', '全部'], fields: { businessStatuses: [] }, parts: [all, ...[0, 1, 2, 3, 4, 5].map(state)] },
  ],
  search: [{ field: 'productName', text: ['productName', '商品名称'] }],
  filters: [
    { kind: 'text', label: ['productCode', '商品编码'], field: 'productCode' },
    {
      ...filter('ou', ['applyingOu', '申请组织'], 'ouIds', 'ouNames', 'ouName', () => ({ control: 'applicant' })),
      isLocked: ({ scope }) => scope.isStore,
    },
    filter('class', ['goodsClass', '类别'], 'categoryAliasIds', 'classNames', 'propertyValueName', () => ({
      control: 'goodsClass',
    })),
    filter(
      'series',
      ['goodsSeries', '系列'],
      'seriesIds',
      'seriesNames',
      'propertyValueName',
      makeOptionsRequest('series'),
    ),
    filter(
      'project',
      ['goodsProject', '项目'],
      'itemIds',
      'projectNames',
      'propertyValueName',
      makeOptionsRequest('project'),
    ),
    filter('model', ['goodsModel', '款型'], 'kindIds', 'modelNames', 'propertyValueName', () => ({
      control: 'goodsModel',
    })),
    {
      kind: 'choice',
      label: ['operationType', '类型'],
      field: 'operationId',
      options: [
        { value: 1, text: ['newGoods', '新增'] },
        { value: 0, text: ['givenGoods', '分发'] },
      ],
    },
    { kind: 'dates', label: ['applicationDate', '申请日期'], from: 'startTime', to: 'endTime', required: true },
  ],
  // Each field is a parameter of its own, so that special characters in one field can't change another.
  detail: (_id, _context, row) => (row ? pageAddress(`${folder}/add`, { ...row, editFlag: true }) : ''),
  add: {
    ways: () => [
      { text: ['applyByScan', '扫码申请'], address: `${folder}/scan` },
      { text: ['applyByForm', '填写申请'], address: `${folder}/selectCategory` },
    ],
  },
}
