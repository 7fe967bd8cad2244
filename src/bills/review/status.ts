/** The review status of every document. */
export const documentStatus = { notSent: 0, sent: 1, audited: 2, returned: 3, effective: 4, voided: 5, terminated: 6 } as const

/** Empty until the bill is first saved. */
export type Status = number | ''

interface StatusText {
  name: string
  languageKey?: string
  /** The glyph of the inventory icon font that stands for it. */
  glyph: string
  color: string
}

const [red, blue, green, grey] = ['#f97d7d', '#3589f5', '#55b737', '#a2a6aa']
const moving = (name: string, glyph: string, languageKey?: string): StatusText => ({ name, languageKey, glyph, color: red })

/** What each kind of seal shows, by its code. */
export const seals = {
  invSeal: {
    0: { name: '未送审', languageKey: 'soditNot', glyph: 'iconweisongshen', color: red },
    1: { name: '已送审', languageKey: 'sodit', glyph: 'iconyisongshen', color: blue },
    2: { name: '已审核', languageKey: 'auditDone', glyph: 'iconyishenhe', color: green },
    3: { name: '已退审', languageKey: 'auditNo', glyph: 'iconyituishen', color: blue },
    4: { name: '已生效', languageKey: 'alreadyTakeEffect', glyph: 'iconyishengxiao', color: green },
    5: { name: '已作废', languageKey: 'invalids', glyph: 'iconyizuofei', color: grey },
    6: { name: '已终止', languageKey: 'terminated', glyph: 'iconyizhongzhi', color: grey },
  },
  invOutstorage: {
    1: moving('未出库', 'iconziyuan881'),
    2: moving('部分出库', 'iconziyuan842'),
    3: moving('全部出库', 'iconziyuan859'),
  },
  invInstorage: {
    1: moving('未入库', 'iconziyuan884'),
    2: moving('部分入库', 'iconziyuan883'),
    3: moving('全部入库', 'iconziyuan882'),
  },
  invApplyfor: {
    1: moving('未调出', 'iconziyuan898', 'NotTransferredOut'),
    2: moving('未调出已生成', 'iconziyuan895'),
    3: moving('已调出', 'iconziyuan897', 'TransferredOut'),
    4: moving('已调入', 'iconziyuan896', 'TransferredIn'),
  },
} satisfies Record<string, Record<number, StatusText>>

export type SealKind = keyof typeof seals

export const statusText = (status: unknown, kind: SealKind = 'invSeal') =>
  (seals[kind] as Record<string, StatusText>)[String(status ?? '')]

const tagColors: Record<string, Record<number, 'red' | 'green' | 'grey' | 'orange' | 'blue'>> = {
  status: { 0: 'red', 1: 'green', 2: 'green', 3: 'red', 4: 'green', 5: 'grey', 6: 'grey' },
  businessStatus: { 1: 'orange', 2: 'blue', 3: 'green' },
}

/** The colour of a bill's tag in a list. */
export const statusColor = (status: unknown) => tagColors.status[Number(status)] as 'red' | 'green' | 'grey' | undefined

/** The class of a bill's status tag; none for an unknown kind. */
export function statusTagClass(kind: string, bill: Record<string, unknown>, fill = 'not-fill') {
  const colors = tagColors[kind]
  return colors && `status-tag_${colors[Number(bill[kind])] ?? ''}_${fill}`
}
