/*
 * Builds the list definitions for the three renovation stages: apply, plan and acceptance.
 * `renovationList` shows a stage's own documents, while `sourceList` shows those of the stage
 * before, from which a new one is made. Both start from `firstQuery`, share `filters`, and pass
 * their query through `sent` before it goes out. Tapping a row leads to a page address that
 * `routeOf` gives for the stage and mode.
 */
import type { Text } from '@/api'
import { statusText } from '@/bills'
import { chainRoad, withoutEmpty } from '@/chain'
import { GET_DAY } from '@/common'
import type { ListContext, ListKind, PickFilter } from '@/lists'
import { treeFilter, trees } from '@/masterData'
import { pageAddress } from '@/platform'
import { addFilterTypes, dictRequest, type SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { Context } from './renovation'
import { billTypes, folder, isOpen, routeOf, stages, type StageName } from './stages'

export interface ListedRenovation extends Context {
  id: number
  status: number
  businessStatuses: number
}

/**
 * Choices are held in pairs: the numbers for the question and the joined names for display. The
 * optional fields come from the tabs, the dates or the fixed start of `sourceList`.
 */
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

addFilterTypes({
  user: { title: '选用户', ask: 'post', service: 'basicPort', method: 'User/GetAll', name: 'displayName', code: 'userCode', queryKey: 'searchKey', params: { searchKey: '', status: 1 } },
})

/** Several records, of which the question has the numbers and the sheet the names. */
const pickFilter = (key: string, label: Text, ids: keyof Query, names: keyof Query, [value, name]: [string, string], request: PickFilter<Query>['request']): PickFilter<Query> => ({
  kind: 'pick', key, label, names, request,
  // Both fields are written together, so numbers and names can't drift apart. Picking users 3
  // (Ann) and 5 (Bo) as creators gives `creatorIds` [3, 5] and `creatorNames` "Ann,Bo".
  take: (rows: SelectRow[]) => ({ [ids]: rows.map((row) => row[value]), [names]: rows.map((row) => row[name]).join(',') }),
})
/**
 * Looks at the scope in the list's context, not at the one given to `filters`. The altered scope
 * in `sourceList` therefore has no effect on this lock.
 */
const isFixed = ({ scope }: ListContext) => scope.isStore

/**
 * The stage decides only the label of the cause filter. The organisation filter clears the shops
 * because the shop picker is asked with the chosen `ouIds`, and shops picked under another
 * organisation would no longer fit.
 */
function filters(stage: StageName, { isStore }: Scope): ListKind<Query, ListedRenovation>['filters'] {
  const cause: Text = stage === 'acceptance' ? ['refurbishingType', '翻新类型'] : ['refurbishingCause', '翻新原因']
  const position: Text = ['refurbishingPosition', '翻新位置']
  const user = (key: string, label: Text, ids: keyof Query, names: keyof Query) =>
    pickFilter(key, label, ids, names, ['id', 'displayName'], () => ({ key, control: 'user', multiple: true }))
  return [
    { ...treeFilter<Query>({ key: 'ou', label: ['ownOu', '所属组织'], title: ['selectOuTips', '选组织'], ids: 'ouIds', names: 'ouNames', tree: () => trees.organisations({ ouType: 2 }), clears: { shopIds: [], shopNames: '' } }), isLocked: isFixed },
    { kind: 'choice', label: ['renovationType', '装修类型'], field: 'billTypes', options: billTypes },
    pickFilter('cause', cause, 'renovationCauses', 'causeNames', ['itemValue', 'itemName'], () => ({ ...dictRequest('cause', cause[1], 'renovateReason'), multiple: true })),
    pickFilter('position', position, 'renovationPositions', 'positionNames', ['itemValue', 'itemName'], () => ({ ...dictRequest('position', position[1], 'renovatePosition'), multiple: true })),
    {
      ...pickFilter('shop', ['Shop', '店铺'], 'shopIds', 'shopNames', ['id', 'shopName'], ({ ouIds }) => ({ key: 'shop', control: 'shop', multiple: true, params: { RouteName: 'shop', filter: '', ouIds } })),
      isLocked: isFixed,
    },
    // Whose names these are is for the office to know.
    ...(isStore ? [] : [user('checker', ['checker', '审核人'], 'checkIds', 'checkerNames'), user('creator', ['creator', '创建人'], 'creatorIds', 'creatorNames')]),
  ]
}

/**
 * Display names that must stay out of the question. A further names field in `Query` has to be
 * added here too, or it will be sent.
 */
const names = ['ouNames', 'shopNames', 'causeNames', 'positionNames', 'creatorNames', 'checkerNames']
const sent = (query: Partial<Query>) => withoutEmpty(Object.fromEntries(Object.entries(query).filter(([field]) => !names.includes(field))))

/**
 * Starts with the user's own organisation and, if he has one, his shop; without a shop the list of
 * shops is empty.
 */
const firstQuery = ({ ouId, ouName, shop }: Scope): Query => ({
  ouIds: [ouId], ouNames: ouName, shopIds: shop ? [shop.id] : [], shopNames: shop?.name ?? '', billTypes: [], renovationCauses: [], causeNames: '', renovationPositions: [], positionNames: '',
  creatorIds: [], creatorNames: '', checkIds: [], checkerNames: '', billCode: '',
})

/** The states of a document, in the order of the review. A change of tab begins with all of them. */
const states = [{ text: ['all', '全部'] as Text, fields: {} }, ...[0, 1, 2, 3, 4, 5, 6].map((status) => ({ text: [statusText(status).languageKey ?? '', statusText(status).name] as Text, fields: { statuses: [status] } }))]
const billCode = { field: 'billCode' as const, text: ['BillCode', '单号'] as Text }

/**
 * The address is put together from the stage's path and noun, so both must match what the service
 * calls its query method.
 */
const pathOf = (stage: StageName) => `${stages[stage].path}/queryRenovation${stages[stage].noun}`

/** The documents of a stage. What still waits for a deed opens where it is worked on. */
export function renovationList(stage: StageName, scope: Scope): ListKind<Query, ListedRenovation> {
  // Acceptance gets the date range a second time as `applyTime`, a pair of start and end, and only
  // when a start is set. The other stages send just the two separate fields.
  return {
    ...chainRoad(stages[stage].document, pathOf(stage)), texts: 'BasicDataAPP', sent: (query) => ({ ...sent(query), ...(stage === 'acceptance' && query.startTime && { applyTime: [query.startTime, query.endTime] }) }),
    // Reaches from the beginning of the day seven days ago to the end of today, which keeps the
    // first answer short.
    query: (user) => ({ ...firstQuery(user), startTime: GET_DAY(-7, 'begin'), endTime: GET_DAY(0, 'end') }),
    tabs: [
      { text: ['notGenerated', '未生成'], fields: { businessStatuses: [0] }, parts: states },
      { text: ['generated', '已生成'], fields: { businessStatuses: [4] }, parts: states },
      { text: ['all', '全部'], fields: {}, parts: states },
    ],
    search: [billCode],
    filters: [{ kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'startTime', to: 'endTime' }, ...filters(stage, scope)!],
    // Needs the row itself, since the id alone doesn't tell whether the document is still open;
    // without a row there is no address. The row calls its state `businessStatuses`, while
    // `isOpen` expects `businessStatus`. Plan and acceptance pages also receive the whole row as
    // `shop`.
    detail(id, _context, row) {
      if (!row) return ''
      const mode = isOpen({ status: row.status, businessStatus: row.businessStatuses }) ? 'edit' : 'review'
      return pageAddress(routeOf(stage, mode), stage === 'apply' ? { id } : { id, shop: row })
    },
    add: {
      // An application starts from nothing but its type, so each bill type is a way of its own.
      // The later stages need an earlier document and lead to the list where it is chosen.
      ways: ({ t }) =>
        stage === 'apply'
          ? billTypes.map(({ value, text }) => ({ text, address: pageAddress(routeOf('apply', 'add'), { addType: value, addTypeName: t(...text) }) }))
          : [{ text: ['Add', '新增'], address: `${folder}/${stage}/addChoose`, isList: true }],
    },
  }
}

/** What a new document of this stage can be made from: the one before is in effect, and nobody has made one yet. */
export function sourceList(stage: 'plan' | 'acceptance', scope: Scope): ListKind<Query, ListedRenovation> {
  // A plan grows out of an application, and an acceptance out of a plan.
  const before = stage === 'plan' ? 'apply' : 'plan'
  // The road belongs to the earlier stage, so its `pageKey` is taken off and the rest is kept.
  const { pageKey: _rights, ...road } = chainRoad<Query, ListedRenovation>(stages[before].document, pathOf(before))
  return {
    ...road, texts: 'BasicDataAPP', sent,
    // No dates are set here, so older documents can be found as well. Business status 0 is the one
    // that the tab for documents not yet generated asks for.
    query: (user) => ({ ...firstQuery(user), statuses: [4], businessStatuses: [0] }),
    search: [billCode],
    filters: filters(stage, { ...scope, isStore: true }),
    opensFirst: false,
    // The chosen row travels to the add page as `shop`, and the address is that of the new stage,
    // not of the one listed.
    detail: (_id, _context, row) => (row ? pageAddress(routeOf(stage, 'add'), { shop: row }) : ''),
  }
}
