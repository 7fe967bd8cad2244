import type { Text } from '@/api'
import { chainListRequest, pickFilter, progressTabs, userFilters, withoutEmpty } from '@/chain'
import { GET_DAY } from '@/common'
import type { ListContext, ListKind } from '@/lists'
import { treeFilter, trees } from '@/masterData'
import { pageAddress } from '@/platform'
import { dictRequest } from '@/select'
import type { Scope } from '@/store'
import type { Context } from './renovation'
import { billTypes, folder, isOpen, routeOf, stages, type StageName } from './stages'

export interface ListedRenovation extends Context {
  id: number
  status: number
  businessStatuses: number
}

interface Query {
  ouIds: number[]
  ouNames: string
  shopIds: number[]
  shopNames: string
  billTypes: number[]
  renovationCauses: unknown[]
  causeNames: string
  renovationPositions: unknown[]
  positionNames: string
  creatorIds: number[]
  creatorNames: string
  checkIds: number[]
  checkerNames: string
  billCode: string
  startTime?: Date | ''
  endTime?: Date | ''
  statuses?: number[]
  businessStatuses?: number[]
}

const isFixed = ({ scope }: ListContext) => scope.isStore

function filters(stage: StageName): NonNullable<ListKind<Query, ListedRenovation>['filters']> {
  const cause: Text = stage === 'acceptance' ? ['refurbishingType', '翻新类型'] : ['refurbishingCause', '翻新原因']
  const position: Text = ['refurbishingPosition', '翻新位置']
  return [
    {
      ...treeFilter<Query>({
        key: 'ou',
        label: ['ownOu', '所属组织'],
        title: ['selectOuTips', '选组织'],
        ids: 'ouIds',
        names: 'ouNames',
        tree: () => trees.organisations({ ouType: 2 }),
        clears: { shopIds: [], shopNames: '' },
      }),
      isLocked: isFixed,
    },
    { kind: 'choice', label: ['renovationType', '装修类型'], field: 'billTypes', options: billTypes },
    pickFilter<Query>('cause', cause, ['renovationCauses', 'causeNames'], ['itemValue', 'itemName'], () => ({
      ...dictRequest('cause', cause[1], 'renovateReason'),
      multiple: true,
    })),
    pickFilter<Query>(
      'position',
      position,
      ['renovationPositions', 'positionNames'],
      ['itemValue', 'itemName'],
      () => ({ ...dictRequest('position', position[1], 'renovatePosition'), multiple: true }),
    ),
    {
      ...pickFilter<Query>('shop', ['Shop', '店铺'], ['shopIds', 'shopNames'], ['id', 'shopName'], ({ ouIds }) => ({
        key: 'shop',
        control: 'shop',
        multiple: true,
        params: { RouteName: 'shop', filter: '', ouIds },
      })),
      isLocked: isFixed,
    },
  ]
}

const nameFields = ['ouNames', 'shopNames', 'causeNames', 'positionNames', 'creatorNames', 'checkerNames']
const sentFields = (query: Partial<Query>) =>
  withoutEmpty(Object.fromEntries(Object.entries(query).filter(([field]) => !nameFields.includes(field))))

const firstQuery = ({ ouId, ouName, shop }: Scope): Query => ({
  ouIds: [ouId],
  ouNames: ouName,
  shopIds: shop ? [shop.id] : [],
  shopNames: shop?.name ?? '',
  billTypes: [],
  renovationCauses: [],
  causeNames: '',
  renovationPositions: [],
  positionNames: '',
  creatorIds: [],
  creatorNames: '',
  checkIds: [],
  checkerNames: '',
  billCode: '',
})

const billCode = { field: 'billCode' as const, text: ['BillCode', '单号'] as Text }

const pathOf = (stage: StageName) => `${stages[stage].path}/queryRenovation${stages[stage].noun}`

/** The documents of a stage. Those that can still be changed open on their edit page. */
export function renovationList(stage: StageName): ListKind<Query, ListedRenovation> {
  return {
    ...chainListRequest(stages[stage].document, pathOf(stage)),
    texts: 'BasicDataAPP',
    isOfShop: true,
    sentFields: (query) => ({
      ...sentFields(query),
      ...(stage === 'acceptance' && query.startTime && { applyTime: [query.startTime, query.endTime] }),
    }),
    query: (user) => ({ ...firstQuery(user), startTime: GET_DAY(-7, 'begin'), endTime: GET_DAY(0, 'end') }),
    tabs: progressTabs(6),
    search: [billCode],
    filters: [
      { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'startTime', to: 'endTime' },
      ...filters(stage),
      ...userFilters<Query>(),
    ],
    detail(id, _context, row) {
      if (!row) return ''
      const mode = isOpen({ status: row.status, businessStatus: row.businessStatuses }) ? 'edit' : 'review'
      return pageAddress(routeOf(stage, mode), stage === 'apply' ? { id } : { id, shop: row })
    },
    add: {
      ways: ({ t }) =>
        stage === 'apply'
          ? billTypes.map(({ value, text }) => ({
              text,
              address: pageAddress(routeOf('apply', 'add'), { addType: value, addTypeName: t(...text) }),
            }))
          : [{ text: ['Add', '新增'], address: `${folder}/${stage}/addChoose`, isList: true }],
    },
  }
}

/**
 * The documents from which a new one of this stage can be made: those of the stage before that are in effect, and of which
 * none was made yet.
 */
export function sourceList(stage: 'plan' | 'acceptance'): ListKind<Query, ListedRenovation> {
  const previousStage = stage === 'plan' ? 'apply' : 'plan'
  const { pageKey: _rights, ...pages } = chainListRequest<Query, ListedRenovation>(
    stages[previousStage].document,
    pathOf(previousStage),
  )
  return {
    ...pages,
    texts: 'BasicDataAPP',
    sentFields,
    query: (user) => ({ ...firstQuery(user), statuses: [4], businessStatuses: [0] }),
    search: [billCode],
    filters: filters(previousStage),
    opensFirst: false,
    detail: (_id, _context, row) => (row ? pageAddress(routeOf(stage, 'add'), { shop: row }) : ''),
  }
}
