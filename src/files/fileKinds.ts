import type { Text } from '@/api'
import { pageAddress } from '@/platform'

/** A file that belongs to a record. */
export interface StoredFile {
  /** The file's id in the record's service; 0 or missing until the record is saved. */
  id?: number
  fileName: string
  /** The file's key in the file service, or the path of a picture. */
  fileUrl: string
}

const kinds = {
  word: ['doc', 'docx'],
  excel: ['xls', 'xlsx'],
  ppt: ['ppt', 'pptx'],
  txt: ['txt'],
  pdf: ['pdf'],
  image: ['png', 'jpg', 'gif', 'jpeg'],
  video: ['mp4', 'mov', 'm4v'],
  archive: ['zip', 'rar'],
}
export type FileKind = keyof typeof kinds

const document = (type: number) => (previewUrl: string) =>
  pageAddress('/pages/mobilePOS/documentView/documentView', { type, previewUrl })
const fullScreen = (type: number) => (previewUrl: string) =>
  pageAddress('/pages/mobilePOS/fullScreenImg/fullScreenImg', { type, previewUrl })

/** The page that shows a file, by the file's extension. Files whose extension is missing here can't be shown. */
export type Viewers = Record<string, ((previewUrl: string) => string) | undefined>

const webView = (url: string) =>
  pageAddress('/pages/StoreTerminal/PropsAndMaterials/Base/webview', { url, holds: 'video' })

const viewersFor = (kind: FileKind, viewer: Viewers[string]): Viewers =>
  Object.fromEntries(kinds[kind].map((suffix) => [suffix, viewer]))
export const usualViewers: Viewers = {
  ...viewersFor('word', document(1)),
  ...viewersFor('excel', document(1)),
  ...viewersFor('ppt', document(1)),
  ...viewersFor('txt', document(2)),
  ...viewersFor('pdf', document(3)),
  ...viewersFor('image', fullScreen(1)),
  mp4: fullScreen(2),
}
/** For contacts, shops and the store terminal's documents, where videos of every format can be played. */
export const videoViewers: Viewers = { ...usualViewers, ...viewersFor('video', webView) }

/** The extension of a file name in lower case, because cameras write it in capitals. */
export const getSuffix = (fileName: string) =>
  fileName.includes('.') ? fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase() : undefined

export function kindOfFile(fileName: string) {
  const suffix = getSuffix(fileName)
  return (Object.keys(kinds) as FileKind[]).find((name) => suffix && kinds[name].includes(suffix))
}

const mostBytes = 50 * 1024 ** 2
/** Why a file can't be added to a record: no page can show it, or it is too large to upload. */
export function faultOfFile({ name, size }: File): Text | undefined {
  if (!kindOfFile(name))
    return ['uploadLimitT', '附件类型请上传(doc, docx ,xls, xlsx ,png, jpg, gif,jpeg ,pptx, txt, pdf, mp4,ppt,zip,rar)']
  return size > mostBytes ? ['SizeTips1', '上传文件大小不超过50M'] : undefined
}
