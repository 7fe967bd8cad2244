import { dateText, dayText, deviceTime, momentText } from '@/common'
import {
  mainFile,
  type CopyFacts,
  type Diagnosis,
  type Loss,
  type Salvage,
  type TableCount,
  type UploadedSalvage,
} from '@/localdb'

const sizeText = (bytes: number) => (bytes < 0 ? `异常(${bytes})` : `${(bytes / 1024).toFixed(1)} KB`)
const isSound = (rows: string[]) => rows.length === 1 && rows[0] === 'ok'

function countLine({ table, count, countByBill, error }: TableCount, prefix = '') {
  if (error) return `!! ${prefix}表 ${table}: 查询失败 -> ${error}`
  return `${prefix}表 ${table}: ${count} 行${countByBill === null ? '' : `, 按单号=${countByBill}`}`
}

/** The lines of a diagnosis, as support reads them. */
export function diagnosisLines(diagnosis: Diagnosis): string[] {
  const {
    device,
    appVersion,
    versionCode,
    user,
    dbFileSize,
    openError,
    tables,
    tablesError,
    integrity,
    integrityError,
  } = diagnosis
  return [
    `设备: ${device || '未知'}`,
    `版本: ${appVersion} (${versionCode})`,
    user && `用户: ${user.userName} id=${user.id} ouId=${user.ouId}`,
    `库文件: ${mainFile} 大小 ${sizeText(dbFileSize)}`,
    openError && `!! 打开数据库失败: ${openError}`,
    tablesError ? `!! 查询表清单失败: ${tablesError}` : tables && `共 ${tables.length} 张表: ${tables.join(', ')}`,
    integrityError
      ? `!! 完整性检查失败: ${integrityError}`
      : integrity && `完整性检查: ${isSound(integrity) ? 'ok(未损坏)' : `发现异常 -> ${integrity.join(' | ')}`}`,
    ...(diagnosis.counts ?? []).map((item) => countLine(item)),
    '诊断完成',
  ].filter((line) => line !== undefined && line !== '') as string[]
}

export const salvageLines = ({ vacuum, counts, verifyError, isFormer }: Salvage): string[] => [
  ...(vacuum === 'ok' ? [] : [`!! 数据库已损坏, 只导出了可读取的数据 -> ${vacuum}`]),
  isFormer ? '保留了之前的抢救库, 验证抢救库数据:' : '抢救库生成成功, 验证抢救库数据:',
  ...(counts ?? []).map((item) => countLine(item, '抢救库 ')),
  ...(verifyError ? [`!! 抢救库验证异常: ${verifyError}`] : []),
  '可点"上传抢救库"把文件传回服务端',
]

export const uploadedName = ({ fileUrl, fileName }: UploadedSalvage) => fileUrl || fileName

const timeOf = (at: number) => (dayText(at) === dayText(deviceTime()) ? dateText(at, 'H:i') : momentText(at))
/** "3 行（17:37 导出）" */
const factsText = ({ lines, madeAt }: CopyFacts) => `${lines} 行${madeAt ? `（${timeOf(madeAt)} 导出）` : ''}`

/** Says what a repair would lose, and what it would bring back. */
export const lossText = ({ lines, copy, lost, gained, isDamaged }: Loss) =>
  [
    `盘点数据：本机 ${lines} 行，抢救库 ${factsText(copy)}。`,
    `修复后，本机的 ${lost} 行会丢失${gained ? `，抢救库的 ${gained} 行会恢复` : ''}。`,
    ...(isDamaged ? ['建议先重新“抢救导出”，保存还能读取的数据。'] : []),
  ].join('\n')

export const choiceText = (made: CopyFacts, former: CopyFacts) =>
  `数据库已损坏，刚导出的盘点数据只有 ${factsText(made)}，之前的抢救库有 ${factsText(former)}。`
