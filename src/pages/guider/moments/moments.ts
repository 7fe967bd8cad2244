import { safeJsonParse } from '@/common'

interface Content {
  /** The texts of a post with pictures, with a video and with a link. */
  momentContent1?: string
  momentContent2?: string
  momentContent3?: string
  dialogImageUrl?: string[]
  videoGroup?: string
  GraphicLink?: { cover?: string; title?: string; link?: string }
}
export interface MomentRow {
  id: number
  /** 1 pictures, 2 a video, 3 a link. */
  momentContentType: 1 | 2 | 3
  momentContent: string
  effectiveTime: string
}
export interface Moment extends Omit<MomentRow, 'momentContent'>, Content {
  text: string
}

export function readMoment({ momentContent, ...row }: MomentRow): Moment {
  const content = (safeJsonParse(momentContent) ?? {}) as Content
  return { ...row, ...content, text: content[`momentContent${row.momentContentType}`] ?? '' }
}

/** How many pictures stand in a row. */
export const picturesInRow = (count: number) => (count === 1 ? 1 : count === 2 || count === 4 ? 2 : 3)
