import { PrinterJobBuilder } from '../../bluetooth/printerJobs'
import { rasterOfPicture, type Raster } from '../../bluetooth/raster'
import { isPicture, type Block, type Line, type Picture } from '../../paper/block'
import { createLayout } from '../../paper/layout'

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

/** How each piece of a sales receipt is written. What isn't here doesn't print: pictures take their time over the air. */
const sale: Record<number, (block: Block, pen: Pen) => void> = {
  11: ({ lines }, { images }) => images(lines),
  1: ({ lines }, { title }) => title(lines),
  12({ lines }, { job }) {
    job.setSize(1, 1).println()
    for (const line of lines.filter(isText)) job.print(line[0]).println()
  },
  4(block, pen) {
    fields(block, pen)
    pen.rule()
  },
  2: fields,
  3: fields,
  5: fields,
  6({ code, heading, lines }, { job, write, rule }) {
    job.setSize(1, 1)
    rule()
    write(heading)
    if (code !== 'PI003') rule()
    write(lines)
    if (code === 'PI005') rule()
  },
  7({ lines }, { write, rule }) {
    write(lines)
    rule()
  },
  8({ heading, lines }, { write }) {
    write(heading)
    write(lines, 'rt')
  },
  9({ lines }, { write }) {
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

/** And of a list. */
const list: typeof sale = {
  1({ lines }, { job, title }) {
    title(lines)
    job.print(layout.fillLine('-', 2))
  },
  2({ lines }, { write, rule }) {
    if (!lines.length) return
    write(lines)
    rule()
  },
  3: table,
  4: table,
  5: table,
  6: table,
  7: ({ lines }, { write }) => write(lines, 'rt'),
}

/** All copies of a receipt in one job, as its bytes. */
export async function receiptJob(kind: 'sale' | 'list', blocks: Block[], copies: number) {
  const drawings = kind === 'list' ? list : sale
  const shown = blocks.filter(({ item }) => item in drawings)
  const wanted = shown.flatMap(({ lines }) => lines.filter(isPicture))
  const pictures: Pictures = new Map(
    await Promise.all(wanted.map(async (picture) => [picture, await rasterOfPicture(picture.base64)] as const)),
  )
  const job = new PrinterJobBuilder()
  for (let copy = 0; copy < copies; copy++) {
    for (const block of shown) drawings[block.item](block, pen(job, pictures))
    job.println().println()
  }
  return job.buffer()
}
