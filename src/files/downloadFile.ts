import { reachable, ServerError, showError } from '@/api'
import { dialogs, download, saveFile, toast, withLoading } from '@/platform'
import type { StoredFile } from './fileKinds'
import { useFileTexts } from './texts'

/** Downloads a file, which the device then saves or opens. */
export async function downloadFile(
  { fileName, fileUrl }: StoredFile,
  addressOf: (key: string) => Promise<string | undefined> | string,
) {
  const t = useFileTexts()
  const question = t('sureDownload', '确认下载文件{0}？', fileName)
  if (!(await dialogs.confirm({ title: t('hint', '提示'), content: question }))) return
  try {
    const content = await withLoading(t('loading', '加载中'), async () => {
      const address = await addressOf(fileUrl)
      if (!address) throw new ServerError(t('fileIsGone', '文件已不存在'))
      return download(reachable(address), () => {})
    })
    // Only the last part of the name is used, because a file name must not contain a path.
    saveFile(fileName.split(/[\\/]/).pop() || 'file', content)
    toast(t('fileKept', '文件已保存'))
  } catch (error) {
    showError(error, t('downloadFailed', '下载失败，请重试'))
  }
}
