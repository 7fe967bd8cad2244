import type { Line, Picture } from '../../paper/block'
import type { Layout } from '../../paper/layout'
import type { PluginKind, PosPrinterModule } from '../plugIns'

export interface Style {
  align?: 0 | 1 | 2
  size?: number
  bold?: boolean
  spacing?: number
  end?: string
  /** With false, no paper is fed after the text, so that the next line is close to it. */
  feed?: boolean
}

/** Writes on one printer through its plug-in. */
export function pen(printer: PosPrinterModule, kind: PluginKind, step: number, layout: Layout) {
  const feed = (steps = 1) => printer.AddFeedLine(step * steps, kind)
  return {
    feed,
    write(line: Line, { align = 0, size = 20, bold = false, spacing = 0, end = '\n', feed: feeds = true }: Style = {}) {
      printer.PrintText(layout.line(line) + end, bold, align, size, spacing, spacing, kind)
      if (feeds) feed()
    },
    picture: ({ base64 }: Picture, side: number) => printer.PrintPicture(base64, 1, side, side, kind),
    rule() {
      printer.PrintDividingLine(1, 2, kind)
      feed()
    },
    thinRule: () => printer.PrintDividingLine(0, 2, kind),
    /** Prints one copy and cuts the paper. */
    end(steps: number) {
      feed(steps)
      feed()
      printer.AddCutterPaperFeeding(1, 10, kind)
      printer.StartPrint(kind)
    },
  }
}
export type Pen = ReturnType<typeof pen>
