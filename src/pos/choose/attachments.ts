/** A file that belongs to goods. */
export interface Attachment {
  fileName: string
  /** Its key in the file service. */
  fileUrl: string
}

const kinds = {
  word: ['doc', 'docx'], excel: ['xls', 'xlsx'], ppt: ['ppt', 'pptx'], txt: ['txt'], pdf: ['pdf'], image: ['png', 'jpg', 'gif', 'jpeg'], video: ['mp4'],
}
type Kind = keyof typeof kinds

/** What shows each kind: the viewer's route, and how it is told. */
const viewers: Record<Kind, [page: 'documentView' | 'fullScreenImg', type: number]> = {
  word: ['documentView', 1], excel: ['documentView', 1], ppt: ['documentView', 1], txt: ['documentView', 2], pdf: ['documentView', 3], image: ['fullScreenImg', 1], video: ['fullScreenImg', 2],
}

export const getSuffix = (fileName: string) => (fileName.includes('.') ? fileName.slice(fileName.lastIndexOf('.') + 1) : undefined)

export function viewerOf(fileName: string) {
  const suffix = getSuffix(fileName)
  const kind = (Object.keys(kinds) as Kind[]).find((name) => suffix && kinds[name].includes(suffix))
  return kind && { kind, page: viewers[kind][0], type: viewers[kind][1] }
}
