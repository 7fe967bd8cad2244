/** Empty until the bill is first saved. */
export type Status = number | ''

/**
 * Whether its maker may still change a document: it was never sent for review, or it was returned. Where an empty status counts
 * as new, pass on `Number(status)`.
 */
export const isWithMaker = (status?: Status) => status === 0 || status === 3

interface StatusText {
  name: string
  languageKey?: string
  /** The glyph of the inventory icon font that stands for it. */
  glyph: string
  color: StateColor
}

/** A state has one colour, in lists, on bills and in charts: what waits, what is under way, what is done, what came back. */
export type StateColor = 'orange' | 'blue' | 'green' | 'red' | 'grey'
const [orange, blue, green, red, grey] = ['orange', 'blue', 'green', 'red', 'grey'] as const

/** What each kind of seal shows, by its code. */
export const seals = {
  invSeal: {
    0: { name: '未送审', languageKey: 'soditNot', glyph: 'iconweisongshen', color: orange },
    1: { name: '已送审', languageKey: 'sodit', glyph: 'iconyisongshen', color: blue },
    2: { name: '已审核', languageKey: 'auditDone', glyph: 'iconyishenhe', color: green },
    3: { name: '已退审', languageKey: 'auditNo', glyph: 'iconyituishen', color: red },
    4: { name: '已生效', languageKey: 'alreadyTakeEffect', glyph: 'iconyishengxiao', color: green },
    5: { name: '已作废', languageKey: 'invalids', glyph: 'iconyizuofei', color: grey },
    6: { name: '已终止', languageKey: 'terminated', glyph: 'iconyizhongzhi', color: grey },
  },
  invOutstorage: {
    1: { name: '未出库', languageKey: 'notOutbound', glyph: 'iconziyuan881', color: orange },
    2: { name: '部分出库', languageKey: 'partialDelivery', glyph: 'iconziyuan842', color: blue },
    3: { name: '全部出库', languageKey: 'allOutOfStock', glyph: 'iconziyuan859', color: green },
  },
  invInstorage: {
    1: { name: '未入库', languageKey: 'notStorage', glyph: 'iconziyuan884', color: orange },
    2: { name: '部分入库', languageKey: 'partialWarehousing', glyph: 'iconziyuan883', color: blue },
    3: { name: '全部入库', languageKey: 'allStorage', glyph: 'iconziyuan882', color: green },
  },
  invApplyfor: {
    1: { name: '未调出', languageKey: 'NotTransferredOut', glyph: 'iconziyuan898', color: orange },
    2: { name: '未调出已生成', languageKey: 'transferWaits', glyph: 'iconziyuan895', color: blue },
    3: { name: '已调出', languageKey: 'TransferredOut', glyph: 'iconziyuan897', color: blue },
    4: { name: '已调入', languageKey: 'TransferredIn', glyph: 'iconziyuan896', color: green },
  },
} satisfies Record<string, Record<number, StatusText>>

export type SealKind = keyof typeof seals

export const statusText = (status: unknown, kind: SealKind = 'invSeal') =>
  (seals[kind] as Record<string, StatusText>)[String(status ?? '')]

/**
 * A state as its page and its list show it. A review may have steps that the code doesn't know: then the back end's own word,
 * `name`, says where the bill stands.
 */
export function stateOf(
  status: unknown,
  name?: string,
  kind: SealKind = 'invSeal',
): (Pick<StatusText, 'name'> & Partial<StatusText>) | undefined {
  const knownState = statusText(status, kind)
  if (!name || name === knownState?.name) return knownState
  return (
    Object.values<StatusText>(seals[kind]).find((state) => state.name === name) ?? {
      ...knownState,
      languageKey: undefined,
      name,
    }
  )
}

/** The colour of a bill's tag in a list. */
export const statusColor = (status: unknown) => statusText(status)?.color

const tagKinds: Record<string, SealKind> = { status: 'invSeal', businessStatus: 'invOutstorage' }

/** The class of a bill's status tag; none for an unknown kind. */
export function statusTagClass(kind: string, bill: Record<string, unknown>, fill = 'not-fill') {
  return tagKinds[kind] && `status-tag_${statusText(bill[kind], tagKinds[kind])?.color ?? ''}_${fill}`
}
