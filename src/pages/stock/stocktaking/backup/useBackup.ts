import { call, showError, upload } from '@/api'
import { tableSchemas } from '@/localdb'
import { keepFile, toast, withLoading } from '@/platform'
import { pagesOfLines, zoneTotals, type Order } from '@/stocktaking'
import { convertToCSV } from './csv'

interface StoredFile {
  isSuccess: boolean
  sourceFileName: string
  fileKey: string
  fileSize: number
}

/** All that the device has counted for an order, zones and the rest, as it stands in the table; nothing without lines. */
async function tableOf(billCode: string) {
  const columns = Object.keys(tableSchemas.stocktakingDetail.cols)
  const parts: string[] = []
  for (const zone of ['', ...(await zoneTotals(billCode)).map((total) => total.locationCode)]) {
    for await (const rows of pagesOfLines(billCode, zone)) parts.push(convertToCSV(columns, rows))
  }
  // Spreadsheets take the text for UTF-8 only with this mark.
  return parts.length ? new Blob(['\uFEFF', `${columns.join()}\r\n`, ...parts], { type: 'text/csv' }) : undefined
}

/** A copy of what was counted, kept by the back end. */
export function useBackup(order: Order) {
  const { t } = order

  async function run() {
    const file = await tableOf(order.header.billCode)
    if (!file) return toast(t('NoStocktakingData', '没有盘点数据'))
    const name = `export_${Date.now()}.csv`
    // One more copy, for the day on which the database can't be read, where the device has a place for it.
    keepFile('csv', name, file).catch(() => {})
    // With a progress it may take as long as it moves.
    const options = { name, progress: () => {} }
    const stored = (await upload<StoredFile[]>('image', 'FileTransfer/Upload', file, options))
      .filter((entry) => entry.isSuccess)
      .pop()
    if (!stored) return toast(t('uploadFailed', '上传失败，请重试'))
    const body = { stockcountOrderId: order.id, fileName: stored.sourceFileName, fileUrl: stored.fileKey }
    await call.post('inventoryPort', 'InvStockcountManagement/CreateFileBackup', body)
    toast(`${t('UploadSuccess', '上传成功')}${order.isSubmitted ? '' : t('notSubmittedYet', '，还没有提交')}`)
  }

  return { uploadData: () => withLoading(t('Uploading1', '上传中'), run).catch(showError) }
}
