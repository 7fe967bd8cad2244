import { PrinterJobBuilder } from './escPos'
import { rasterOfPicture, type Raster } from './raster'
import { isPicture, type Block, type Line, type Picture } from '../../paper/block'
import { createLayout } from '../../paper/layout'
import type { ReceiptPaper } from '../../queue/task'
import { drawPieces, type Drawings } from '../drawPieces'

export const layout = createLayout(32)
type Pictures = Map<Picture, Raster | undefined>

const isText = (line: Line | Picture): line is Line => !isPicture(line)

/** Writes a receipt's pieces into a job. */
function pen(job: PrinterJobBuilder, pictures: Pictures) {
  const write = (lines: Block['lines'], side: 'lt' | 'ct' | 'rt' = 'lt') => {
    job.setSize(1, 1).setAlign(side)
    for (const line of lines.filter(isText)) job.print(layout.line(line))
  }
  return {
    job,
    write,
    rule: () => job.print(layout.fillLine()),
    title(lines: Block['lines']) {
      for (const line of lines.filter(isText)) job.setAlign('ct').setSize(2, 2).println().print(line[0])
    },
    images(lines: Block['lines']) {
      for (const line of lines.filter(isPicture)) {
        const raster = pictures.get(line)
        if (raster) job.printImage(raster)
      }
    },
  }
}
type Pen = ReturnType<typeof pen>

/**
 * How each piece of a sales receipt is written. Pieces without an entry aren't printed: pictures take long over
 * Bluetooth.
 */
const sale: Drawings<Pen>['sale'] = {
  logo: ({ lines }, { images }) => images(lines),
  title: ({ lines }, { title }) => title(lines),
  subtitle({ lines }, { job }) {
    job.setSize(1, 1).println()
    for (const line of lines.filter(isText)) job.print(line[0]).println()
  },
  // This printer doesn't print these fields in bold, so a rule sets them off.
  emphasisedFields(block, pen) {
    fields(block, pen)
    pen.rule()
  },
  headerFields: fields,
  middleFields: fields,
  lastFields: fields,
  goods({ code, heading, lines }, { job, write, rule }) {
    job.setSize(1, 1)
    rule()
    write(heading)
    if (code !== 'PI003') rule()
    write(lines)
    if (code === 'PI005') rule()
  },
  totals({ lines }, { write, rule }) {
    write(lines)
    rule()
  },
  payments({ heading, lines }, { write }) {
    write(heading)
    write(lines, 'rt')
  },
  footer({ lines }, { write }) {
    write([[''], ...lines])
  },
}

/** Values with their labels, then those that are pictures. */
function fields({ lines }: Block, { write, images }: Pen) {
  write(lines)
  images(lines)
}

function table({ heading, lines }: Block, { write, rule }: Pen) {
  write(heading)
  if (heading.length) rule()
  write(lines)
  rule()
}

/** Draws the parts of a list. */
const list: Drawings<Pen>['list'] = {
  title({ lines }, { job, title }) {
    title(lines)
    job.print(layout.fillLine('-', 2))
  },
  conditions({ lines }, { write, rule }) {
    if (!lines.length) return
    write(lines)
    rule()
  },
  goods: table,
  payments: table,
  coupons: table,
  giftCards: table,
  total: ({ lines }, { write }) => write(lines, 'rt'),
}

/** All copies of a receipt in one job, as its bytes. */
export async function receiptJob(paper: Pick<ReceiptPaper, 'kind' | 'blocks'>, copies: number) {
  const drawn = { sale, list }[paper.kind]
  const wanted = paper.blocks.filter(({ piece }) => piece in drawn).flatMap(({ lines }) => lines.filter(isPicture))
  const pictures: Pictures = new Map(
    await Promise.all(wanted.map(async (picture) => [picture, await rasterOfPicture(picture.base64)] as const)),
  )
  const job = new PrinterJobBuilder()
  for (let copy = 0; copy < copies; copy++) {
    drawPieces(paper, { sale, list }, pen(job, pictures))
    job.println().println()
  }
  return job.buffer()
}
