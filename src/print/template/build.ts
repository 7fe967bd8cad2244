import type { PrintJob, PrintValue } from '../service/PrintJob'
import { pixels } from '../service/wire'
import type { PrintRecord, TemplatePlugin } from './columns'
import type { Argument, Statement } from './statements'
import { tableOf } from './tables'
import { movedBy, textsOf } from './texts'

/** One bill on its way into the job. */
interface Bill {
  client: PrintJob
  record: PrintRecord
  plugin: TemplatePlugin
  many: boolean
  /** How far down the paper the bill begins. */
  shift: number
  index: number
  isBatch: boolean
  /** Names of items get the bill's number, so that each bill's links lead to its own. */
  newName?: string
  /** The styles that follow a repeated text in the template; each of its rows gets them. */
  stylesAfter: (at: number) => Statement[]
}

type Operation =
  | 'PRINT_INIT'
  | 'PRINT_INITA'
  | 'SET_PRINT_STYLEA'
  | 'ADD_PRINT_SHAPE'
  | 'ADD_PRINT_TEXTA'
  | 'ADD_PRINT_IMAGE'

const asWritten = ({ client }: Bill, { name, args }: Statement) =>
  void (client[name as Operation] as (...values: Argument[]) => unknown).apply(client, args)

const forFirst = (bill: Bill, statement: Statement) => {
  if (!bill.index) asWritten(bill, statement)
}

function style(bill: Bill, statement: Statement) {
  const [item, name, value] = statement.args
  if (!bill.isBatch || typeof value !== 'string') return asWritten(bill, statement)
  if (name === 'ItemName') bill.newName = value + bill.index
  const styleValue = name === 'ItemName' || name === 'LinkedItem' ? (bill.newName ?? value) : value
  bill.client.SET_PRINT_STYLEA(item, name, styleValue)
}

function dataText(bill: Bill, statement: Statement, at: number) {
  if (statement.args.length < 5) return asWritten(bill, statement)
  const rowStyles = bill.stylesAfter(at)
  for (const { name, top, left, width, height, text, repeated } of textsOf(
    statement,
    bill.record,
    bill.many,
    bill.shift,
  )) {
    bill.client.ADD_PRINT_TEXTA(name, top, left, width, height, text)
    if (repeated) for (const rowStyle of rowStyles) asWritten(bill, rowStyle)
  }
}

/**
 * The value of a field, or an empty text if the bill doesn't have it. The item has to stay, since the styles that
 * follow refer to it.
 */
const valueOf = (record: PrintRecord, field: string) => (record[field] ?? '') as PrintValue

function barcode({ client, record, shift }: Bill, { args }: Statement) {
  const [name, top, left, width, height, code] = args
  client.ADD_PRINT_BARCODEA(String(name), movedBy(top, shift), left, width, height, code, valueOf(record, String(name)))
}

const length = (value?: Argument) => (value === undefined ? undefined : pixels(value))

type Build = (bill: Bill, statement: Statement, at: number) => void

/** The commands that a template may give, and what they do. There is no other way from a template to the print service. */
const allowedCommands: Record<string, Build> = {
  PRINT_INIT: forFirst,
  PRINT_INITA: forFirst,
  SET_PRINT_STYLEA: style,
  ADD_PRINT_SHAPE: asWritten,
  ADD_PRINT_TEXTA: dataText,
  ADD_PRINT_BARCODE: barcode,
  ADD_PRINT_BARCODEA: barcode,
  ADD_PRINT_TEXT({ client, shift }, { args: [top, left, width, height, text] }) {
    client.ADD_PRINT_TEXT(movedBy(top, shift), left, width, height, text)
  },
  ADD_PRINT_LINE({ client, shift }, { args: [top, left, top2, left2, penStyle, penWidth] }) {
    client.ADD_PRINT_LINE(
      pixels(top) + shift,
      pixels(left),
      pixels(top2) + shift,
      pixels(left2),
      length(penStyle),
      length(penWidth),
    )
  },
  ADD_PRINT_RECT({ client, shift }, { args: [top, left, width, height, penStyle] }) {
    client.ADD_PRINT_RECT(movedBy(top, shift), left, width, height, penStyle)
  },
  ADD_PRINT_TABLE({ client, shift, ...bill }, statement) {
    const [top, left, width, height] = statement.args
    const table = tableOf(statement, bill)
    if (table) client.ADD_PRINT_TABLE(movedBy(top, table.moves ? shift : 0), left, width, height, table.markup)
  },
  ADD_PRINT_IMAGE(bill, statement) {
    const { client, record, shift, plugin } = bill
    const [top, left, width, height, content] = statement.args
    if (!plugin.imageKey || content !== '') return asWritten(bill, statement)
    client.ADD_PRINT_IMAGE(movedBy(top, shift), left, width, height, valueOf(record, plugin.imageKey))
  },
}

const operations = new Map(Object.entries(allowedCommands))
export const isAllowed = (operation: string) => operations.has(operation)

const rowStyleNames = new Set([
  'FontName',
  'Alignment',
  'Bold',
  'ReadOnly',
  'FontSize',
  'TextFrame',
  'SpacePatch',
  'AlignJustify',
  'OutLine',
  'LetterSpacing',
  'LineSpacing',
  'Italic',
  'Angle',
  'Underline',
])
const isRowStyle = ({ name, args }: Statement) => name === 'SET_PRINT_STYLEA' && rowStyleNames.has(String(args[1]))

/** Adds one bill to the job: the template's commands with the bill's values. */
export function TEAMPLATE_BUILD(
  client: PrintJob,
  printData: PrintRecord | PrintRecord[],
  LOOP_HEIGHT: number,
  commands: Statement[],
  plugin: TemplatePlugin = {},
  index = 0,
  isBatch = false,
) {
  const many = Array.isArray(printData)
  const bill: Bill = {
    client,
    plugin,
    many,
    index,
    isBatch,
    record: many ? printData[index] : printData,
    shift: LOOP_HEIGHT,
    stylesAfter(at) {
      const following = commands.slice(at + 1)
      const end = following.findIndex((command) => !isRowStyle(command))
      return end < 0 ? following : following.slice(0, end)
    },
  }
  commands.forEach((command, at) => operations.get(command.name)?.(bill, command, at))
}
