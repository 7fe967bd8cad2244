import type { Text } from '@/api'
import { asPrivateFiles, openFile, videoViewers, type UploadService, type StoredFile } from '@/files'
import { upload } from '@/api'
import type { ExpenseFile } from './bill'

const suffixes = ['doc', 'docx', 'xls', 'xlsx', 'png', 'jpg', 'gif', 'jpeg', 'pptx', 'txt', 'pdf', 'mp4', 'ppt', 'zip']
const mostBytes = 50 * 1024 ** 2
export const mostFiles = 6

/** The reason why none of the chosen files is uploaded. A wrong kind of file is reported first. */
export function faultOfFiles(files: File[]): Text | undefined {
  const suffixOf = ({ name }: File) => name.slice(name.lastIndexOf('.') + 1).toLowerCase()
  if (!files.every((file) => suffixes.includes(suffixOf(file))))
    return ['uploadLimitT', '附件类型请上传(doc, docx ,xls, xlsx ,png, jpg, gif,jpeg ,pptx, txt, pdf, mp4,ppt,zip)']
  return files.some(({ size }) => size > mostBytes) ? ['SizeTips1', '上传文件大小不超过50M'] : undefined
}

/** Bills are only for the shop, so they are stored privately. Each part of the form is named after its file. */
export const asBillFiles: UploadService<StoredFile> = {
  ...asPrivateFiles,
  async send(file, progress) {
    const answers = await upload<{ isSuccess: boolean; sourceFileName: string; fileKey: string }[]>(
      'image',
      'FileTransfer/Upload?uploadDirectory=default&isPrivateBucket=true',
      file,
      { formField: file.name, quiet: true, progress },
    )
    const stored = answers.filter(({ isSuccess }) => isSuccess).pop()
    if (!stored) throw new Error('')
    return { fileName: stored.sourceFileName, fileUrl: stored.fileKey }
  },
}

export const filesOf = (attachments: ExpenseFile[]): StoredFile[] =>
  attachments.map(({ id, attachmentName, attachmentUrl }) => ({ id, fileName: attachmentName, fileUrl: attachmentUrl }))
/** Opens an attachment by the suffix of its name; archives stay closed. */
export const openAttachment = (fileName: string, fileUrl: string) => openFile({ fileName, fileUrl }, videoViewers)
