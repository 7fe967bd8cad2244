import { call, withLists, type Text, type Translate } from '@/api'
import { faultOfFile, videoViewers, type StoredFile } from '@/files'
import { askCodeRule, areasOf, codeRuleRoute, placeRow, treeRow, trees, type Tree } from '@/masterData'
import { gatherRow, ownFields, spreadRow, type RecordKind, type RecordRow } from '@/records'

/** An application by a shop or customer to head office: a record with files, which is sent for review. */
export interface Application {
  id: number
  ouId: number
  billCode?: string
  /** 0 not sent, 1 sent, 3 returned, 4 in effect. */
  status?: number
  statusTValue?: string
  [field: string]: unknown
}

/** The differences between the kinds of application. */
export interface ApplicationKind<R extends Application> {
  /** The service of the applications, and the name for their review and rights. */
  service: string
  moduleUrl: string
  title: Text
  blank: () => R
  /** The service for its files, and the field of a file that names the application. */
  attachments: { field: keyof R & string; ownerField: string; isRequired?: boolean }
  rows: (known: Known) => RecordRow<R>[]
  /** Fields that are edited as a row of their own, such as an address. */
  parts?: (keyof R & string)[]
  /** Loads what is needed beside the record, such as the shop to be closed. It must throw when a part can't be loaded. */
  complete?: (record: R) => Promise<Partial<R>>
  prepare?: () => Promise<unknown>
  /** The back end may generate the code of a new shop or customer. */
  mayHaveCodeRule?: boolean
  /** Whether an untouched new application is checked, to say what is missing. */
  checksUntouched?: boolean
  /** The name of the shop or customer that it is about. */
  nameOf: (record: R) => unknown
  /** The fields by which two records are recognised as the same. */
  alike: (record: R) => object
}
export interface Known {
  hasCodeRule: boolean
}

const attachmentsRow = <R extends Application>({
  field,
  ownerField,
  isRequired,
}: ApplicationKind<R>['attachments']): RecordRow<R> => ({
  kind: 'files',
  label: ['attachments', '附件'],
  field,
  most: 6,
  full: ['cancellingApplyPage011', '附件上传不超过6个！'],
  viewers: videoViewers,
  refuses: faultOfFile,
  isRequired: () => !!isRequired,
  missing: ['AttachmentRequired', '附件必填'],
  entry: ({ fileName, fileUrl }: StoredFile, { id }) => ({ fileName, fileUrl, id: 0, [ownerField]: id }),
})

export function applicationRecord<R extends Application>(kind: ApplicationKind<R>): RecordKind<R> {
  const known: Known = { hasCodeRule: false }
  const path = (method: string) => `${kind.service}/${method}`
  const spread = (record: R): R => ({
    ...record,
    ...Object.assign({}, ...(kind.parts ?? []).map((part) => spreadRow(part, (record[part] ?? {}) as object))),
  })
  /** Drops the fields that a control adds to its part of the record. */
  const gather = (part: keyof R & string, record: R) => {
    const names = Object.keys(kind.blank()[part] as object)
    return Object.fromEntries(Object.entries(gatherRow(part, record)).filter(([field]) => names.includes(field)))
  }
  const bodyOf = (record: R) => ({
    ...ownFields(record),
    ...Object.fromEntries((kind.parts ?? []).map((part) => [part, gather(part, record)])),
  })
  return {
    async prepare() {
      if (kind.mayHaveCodeRule) {
        codeRuleRoute.set(kind.moduleUrl)
        known.hasCodeRule = await askCodeRule(kind.moduleUrl)
      }
      await kind.prepare?.()
    },
    blank: () => spread(kind.blank()),
    async load(id) {
      const blank = kind.blank()
      const lists = Object.entries(blank).flatMap(([field, value]) => (Array.isArray(value) ? [field] : []))
      const record = withLists(await call.get<Application>('storeterminal', path('Get'), { id }), ...lists) as R
      return spread({ ...record, ...(await kind.complete?.(record)) })
    },
    create: (record) => call.post('storeterminal', path('Create'), bodyOf(record)),
    update: (record) => call.put('storeterminal', path('Update'), bodyOf(record)),
    async alike(record) {
      const { items } = await call.post<{ items: { id: number }[] | null }>('storeterminal', path('GetAll'), {
        billCode: '',
        ouIds: [record.ouId],
        opAreaIds: [],
        status: [0],
        ...kind.alike(record),
        SkipCount: 0,
        MaxResultCount: 50,
      })
      return (items ?? []).map(({ id }) => id)
    },
    rows: () => [...kind.rows(known), attachmentsRow<R>(kind.attachments)],
  }
}

/** The items of a dictionary, to choose one. */
export const dictTree = (DictCode: string): Tree => ({
  ...trees.items(DictCode),
  url: trees.items(DictCode).url.replace('GetDictItem', 'GetDictItemPages'),
  params: { DictCode, SkipCount: 0, MaxResultCount: 999_999 },
})
export const dictRow = <R extends Application>(
  label: Text,
  field: string,
  name: string,
  DictCode: string,
  missing?: Text,
): RecordRow<R> =>
  treeRow<R>({
    label,
    field,
    name,
    tree: () => dictTree(DictCode),
    isRequired: () => !!missing,
    missing,
    takesZero: true,
  })

const checkOus: Text = ['checkOus', '请先选择业务组织']
/** The row for the organisation that applies: choosing another one clears the customer and the business area. */
export const applicantRow = <R extends Application>(): RecordRow<R> =>
  treeRow<R>({
    label: ['Ou', '组织'],
    title: ['SelectOu', '选组织'],
    field: 'ouId',
    name: 'ouName',
    tree: () => trees.organisations({ ouType: 2 }),
    isRequired: () => true,
    isLocked: ({ id }) => !!id,
    clears: { customerId: 0, customerName: '', opAreaId: 0, opAreaName: '' },
  })
export const regionRow = <R extends Application>(RouteName: string): RecordRow<R> =>
  treeRow<R>({
    label: ['BusinessArea', '业务地区'],
    title: ['SelectBusinessRegion', '选业务地区'],
    field: 'opAreaId',
    name: 'opAreaName',
    isRequired: () => true,
    missing: ['BusinessRegionCannotBeEmpty', '业务地区不能为空'],
    tree({ ouId }, t: Translate) {
      const tree = areasOf(ouId ? [ouId] : [], (key, text) =>
        key === 'selectOuTips001' ? t(...checkOus) : t(key, text),
      )
      return tree && { ...tree, params: { ...tree.params, RouteName } }
    },
  })
const noArea: Text = ['AdministrativeRgionCannotBeEmpty', '行政地区不能为空']
/** The address: a province or a city is enough. */
export const administrativeRow = <R extends Application>(): RecordRow<R> => ({
  ...placeRow<R>('reqConsignee', noArea),
  label: ['administrativeArea', '行政地区'],
  field: 'adAreaId',
  isRequired: () => false,
  faultOf: ({ adAreaId }) => (Number(adAreaId) ? undefined : noArea),
})
