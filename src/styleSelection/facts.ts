import type { Translate } from '@/api'
import type { Fact } from '@/changes'
import type { SkcDetail, Verdict } from './records'

export const verdictText = (isPass: boolean, t: Translate) =>
  isPass ? t('stylePassed', '通过') : t('styleFailed', '未通过')
/** An audit's own text, such as "待审核", is shown unchanged. */
export const saidText = (said: string, t: Translate) =>
  said === '通过' || said === '未通过' ? verdictText(said === '通过', t) : said
const verdictWithNote = (t: Translate, verdict?: Verdict) =>
  verdict ? [verdictText(verdict.isPass, t), verdict.checkNote].filter(Boolean).join('：') : ''

/** The facts of a style that a user has seen before judging it. */
export function factsOfStyle(skc: SkcDetail, t: Translate): Fact[] {
  const rows: [key: string, label: string, text: unknown][] = [
    ['devYear', t('devYear', '年度'), skc.devYear],
    ['bandName', t('band', '波段'), skc.bandName],
    ['seasonName', t('season', '季节'), skc.seasonName],
    ['brandName', t('brand', '品牌'), skc.brandName],
    ['structName', t('productStructure', '商品结构'), skc.structName],
    ['designNo', t('designNo', '设计号'), skc.designNo],
    ['skcName', t('skcName', 'SKC名称'), skc.skcName],
    ['colorName', t('colour', '颜色'), skc.colorName],
    ['ptagList', t('goodsTags', '商品标签'), skc.ptagList?.map(({ ptagName }) => ptagName).join('、')],
    ['remark', t('Remark', '备注'), skc.remark],
    ['score', t('compositeScore', '综合评分'), skc.compositeScore],
    ['audit', t('publishAudit', '发布审核'), verdictWithNote(t, skc.audit)],
    ['lastAudit', t('lastAudit', '选款终审'), verdictWithNote(t, skc.lastAudit)],
  ]
  const pictures = (skc.pictureUrl ?? []).map((picture) => picture.pictureUrl).join()
  return [
    { key: 'pictureUrl', label: t('pictures', '款图'), text: pictures, isWordless: true },
    ...rows.map(([key, label, text]) => ({ key, label, text: String(text ?? '') })),
  ]
}
