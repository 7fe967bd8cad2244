import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { ServerError, showError, useTexts } from '@/api'
import { safeJsonParse } from '@/common'
import { selectInformation } from '@/localdb'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import { openRfidReader, playSuccessSound, rfidFlag, rfidResult, type RfidConfig } from '@/scan'
import { LineWriter, refusalOf, type ScanLine } from '@/stocktaking'
import { kept } from '@/store'
import { findSkus, type TaggedSku } from './findSkus'
import { countInto, rowsOf } from './tagRows'
import { useTags } from './useTags'

const stocktaking = 5

export function useRfidPage(config: RfidConfig) {
  const { billType, billCode, emitKey, locationCode = '', pageKey } = config
  const { stack, isShown, onHide } = usePage()
  const t = useTexts('ShopTools')
  const tags = useTags(config)
  const { rfidData } = tags
  /** The order's lines in this zone, and what other zones have counted. */
  const skuList = shallowRef<ScanLine[]>([])
  const codesOfOtherZones = new Set<string>()
  const skus = new Map<string, TaggedSku>()
  /** True while nothing is read. */
  const onOff = ref(true)
  const lines = new LineWriter({ place: () => ({ billCode, locationCode, groupId: kept.USER_INFO.get()?.groupId }) })

  const reader = openRfidReader((code) => !onOff.value && tags.add(code) && playSuccessSound())

  function pause() {
    if (!onOff.value) reader?.stop()
    onOff.value = true
  }
  onHide(pause)
  onScopeDispose(() => {
    pause()
    reader?.end()
  })
  /** Codes handed to the document but not confirmed yet. */
  let unconfirmedCodes: string[] = []
  events.on('fastSaveEnd', async () => {
    if (!isShown.value) return
    await tags.handOver(unconfirmedCodes).catch(showError)
    await stack.back()
  })

  async function loadSkuList() {
    if (billType !== stocktaking) return
    const rows = await selectInformation('stocktakingDetail', { billCode })
    const codesOf = (text: unknown) => (text ? String(text).split(',') : [])
    const flag = (text: unknown) => safeJsonParse(text, false) as boolean
    skuList.value = rows
      .filter((row) => (row.locationCode ?? '') === locationCode)
      .map((row) => ({
        ...(row as unknown as ScanLine),
        lotMgt: flag(row.lotMgt),
        validityMgt: flag(row.validityMgt),
        uniqueMgt: flag(row.uniqueMgt),
        invQty: safeJsonParse(row.invQty, null) as number | null,
        productUniqueCode: codesOf(row.productUniqueCode),
      }))
    codesOfOtherZones.clear()
    const others = rows.filter((row) => row.locationCode && row.locationCode !== locationCode)
    for (const code of others.flatMap((row) => codesOf(row.productUniqueCode))) codesOfOtherZones.add(code)
  }

  const countedCodes = computed(() => {
    const codes = new Set(skuList.value.flatMap((line) => line.productUniqueCode ?? []))
    return rfidData.value.filter((code) => codes.has(code))
  })
  const tabsList = computed(() =>
    [
      { itemLable: t('allTags', '全部标签'), codes: rfidData.value },
      { itemLable: t('newTags', '本次新增'), codes: tags.fresh.value },
      ...(billType === stocktaking ? [{ itemLable: t('countedTags', '已在盘点单'), codes: countedCodes.value }] : []),
    ].map((tab, itemValue) => ({ ...tab, itemValue, itemCount: tab.codes.length })),
  )

  function handleClick() {
    if (!reader) return toast(t('RFIDTips', '本设备不支持 RFID 扫描！'))
    if (!onOff.value) return pause()
    onOff.value = false
    tags.begin()
    reader.start()
  }

  async function handleReset() {
    pause()
    if (
      !(await dialogs.confirm(
        locationCode
          ? t('clearTagsOfZones', '清空本单所有分区已读取的标签？')
          : t('clearTags', '清空本单已读取的标签？'),
      ))
    )
      return
    await tags.reset().catch(showError)
  }

  /** Writes the codes into the order's own lines. */
  async function count(codes: string[]) {
    await loadSkuList()
    const remainingCodes = codes.filter((code) => !codesOfOtherZones.has(code))
    const acceptedCodes = remainingCodes.filter((code) => !refusalOf(config, skus.get(code)!))
    for (const line of countInto(skuList.value, acceptedCodes, skus)) lines.touch(line)
    await lines.flush()
    rfidFlag.set(true)
    const notes = [
      remainingCodes.length < codes.length &&
        t('countedElsewhere', '{0} 个标签已在其他分区盘点，没有重复计入', codes.length - remainingCodes.length),
      acceptedCodes.length < remainingCodes.length &&
        t(
          'tagsOutsideCount',
          '{0} 个标签的商品不属于本单限定的品牌或类目，没有计入',
          remainingCodes.length - acceptedCodes.length,
        ),
    ].filter(Boolean)
    if (notes.length) toast(notes.join('\n'))
  }

  /** The read codes whose goods are known. Returns nothing if the user wants to look first. */
  async function recogniseCodes(): Promise<string[] | undefined> {
    const codesToFind = rfidData.value.filter((code) => !skus.has(code))
    const { found, unanswered } = await withLoading(t('findingGoods', '识别商品中'), () => findSkus(codesToFind))
    found.forEach((sku, code) => skus.set(code, sku))
    const codes = rfidData.value.filter((code) => skus.has(code))
    if (unanswered.length) {
      const wantsRetry = await dialogs.choose({
        content: t('tagsUnanswered', '{0} 个标签还没有查到（网络异常）', unanswered.length),
        confirmText: t('retry', '重试'),
        cancelText: codes.length ? t('bringOthers', '先带回其余 {0} 个', codes.length) : undefined,
      })
      if (wantsRetry) return recogniseCodes()
      return wantsRetry === false && codes.length ? codes : undefined
    }
    const unknownCount = rfidData.value.length - codes.length
    if (unknownCount && !codes.length) throw new ServerError(t('noGoodsForTags', '没有找到标签对应的商品'))
    const goOn =
      !unknownCount ||
      (await dialogs.confirm(
        t('someTagsUnknown', '{0} 个标签没有找到对应的商品，只带回其余 {1} 个？', unknownCount, codes.length),
      ))
    return goOn ? codes : undefined
  }

  async function handleConfirm() {
    pause()
    try {
      await tags.save()
      const codes = await recogniseCodes()
      if (!codes) return
      if (billType === stocktaking) await count(codes)
      // The document answers `fastSaveEnd` when it has taken the rows.
      else if (emitKey) {
        unconfirmedCodes = codes
        return events.emit(emitKey, rowsOf(codes, skus), pageKey)
      } else rfidResult.set(rowsOf(codes, skus))
      await tags.handOver(codes)
      await stack.back()
    } catch (error) {
      showError(error)
    }
  }

  void Promise.all([tags.loadData(), loadSkuList()]).catch(showError)
  return { onOff, hasReader: !!reader, tabsList, handleClick, handleReset, handleConfirm }
}
