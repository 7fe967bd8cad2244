import type { Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import { dialogs, toast } from '@/platform'
import { nameOf, piecesOf } from './lines'
import type { ScanJob } from './scanJob'

/** The number of lines that are named; the others are only counted. */
const maxNamedLines = 5

/** Names the goods that a submission leaves out. A colleague may have them, or they are in the box, but not scanned. */
function leftOut({ kind, lines, countOf, wantedOf }: ScanJob, t: Translate) {
  const openLines = lines.value.filter((line) => countOf(line) < wantedOf(line))
  // If more than three kinds of outgoing goods are missing, they weren't overlooked: the shelf was empty.
  if (!openLines.length || !(kind.closes || (kind.goesOut && openLines.length <= 3))) return []
  return [
    kind.closes
      ? t('closesWithout', '提交后单据关闭，下列商品不能再收：')
      : t('notScannedYet', '没有扫描，漏扫的请先补扫：'),
    ...openLines
      .slice(0, maxNamedLines)
      .map((line) => `${nameOf(line)} ×${FLOAT_CALC.subtract(wantedOf(line), countOf(line))}`),
    ...(openLines.length > maxNamedLines ? [t('andMoreLines', '等 {0} 种', openLines.length)] : []),
  ]
}

/** The bill may have lost goods that lie in the box already. Each is named, since each has to be found. */
export async function askToTakeOut(job: ScanJob, t: Translate) {
  const excess = job.excess()
  if (!excess.length) return true
  const names = excess.map((line) => `${nameOf(line)} ×${FLOAT_CALC.subtract(job.countOf(line), job.wantedOf(line))}`)
  const isOut = await dialogs.confirm({
    title: t('billHasChanged', '单据已变更'),
    content: `${t('takeOut', '下列商品多出，请取出：')}\n${names.join('\n')}`,
    confirmText: t('isTakenOut', '已经取出'),
    cancelText: t('goBack', '返回'),
  })
  job.markRead(excess)
  if (!isOut) return false
  await job.takeOutExcess()
  if (job.excess().length) toast(t('scanPieceOut', '请扫描要减去的那一件的唯一码'))
  return !job.excess().length
}

/**
 * Says how many pieces were already counted in the bill's own form. If these were scanned again, they would be taken
 * for the missing pieces.
 */
export function receivedNote({ received, isReady }: ScanJob, missing: number, t: Translate) {
  if (received.value === undefined) return isReady.value ? t('formUnknown', '没有查到单据中已清点的件数') : ''
  return received.value && missing > 0
    ? t('countedInForm', '单据中已清点 {0} 件，还少 {1} 件。只扫描后来找到的。', received.value, missing)
    : ''
}

/** The text that the clerk confirms by submitting. */
export function submissionQuestion(job: ScanJob, t: Translate) {
  const { kind, counted, total, note } = job
  const sourceQty = piecesOf(job.lines.value)
  const formNote = receivedNote(job, total.value, t)
  const pieces = kind.isReview
    ? [`${t('PickQtyIs', '拣货数量为')}:${total.value}`, `${t('reviewQtyText', '复核数量为')}:${counted.value}`]
    : [`${t('scanQtyText', '扫描数量为')}:${counted.value}`]
  return [
    ...(note.submission === 'sent'
      ? [
          t(
            'sentBefore',
            '上次提交没有收到结果，可能已经入账：提交前来源数量 {0}，现在 {1}。',
            job.openBefore.value,
            sourceQty,
          ),
        ]
      : []),
    ...(formNote ? [formNote] : []),
    `${t('SourceQtyIs', '来源数量为')}:${sourceQty}`,
    ...pieces,
    ...leftOut(job, t),
    t('WhetherToSubmit', '是否提交'),
  ].join('\n')
}

/** Names the goods that still lack their batch. Because of them, the back end would refuse all goods. */
export async function withoutBatch(job: ScanJob) {
  const { hasBatches } = await job.codeRules().catch(() => ({ hasBatches: false }))
  const lines = job.lines.value.filter(
    (line) => hasBatches && line.lotMgt && job.partsOf(line).some((part) => !part.batchNo),
  )
  return lines.slice(0, maxNamedLines).map(nameOf).join('、')
}
