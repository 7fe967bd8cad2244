import { shallowRef, type Ref } from 'vue'
import { showError, type Translate } from '@/api'
import { orNothing } from '@/changes'
import { withLoading } from '@/platform'
import { chosen, type GoodsForm, type Option } from './fields'
import * as api from './goodsFormApi'
import type { GoodsField, GoodsKind } from './goodsFormApi'

type Options = Partial<Record<string, Option[]>>

/** The choices that the form's fields offer. */
export function useOptions(fields: Ref<GoodsField[]>) {
  const options = shallowRef<Options>({})
  const addOptions = (more: Options) => void (options.value = { ...options.value, ...more })

  async function loadSeasons(propertyId: number) {
    const values = await api.getPropertyListById(propertyId)
    addOptions({
      Season: values.map(({ id, propertyValueName, propertyValueCode }) => ({
        id,
        label: propertyValueName,
        code: propertyValueCode,
      })),
    })
  }
  async function loadUnits() {
    const units = await api.getUnitData()
    addOptions({ unit: units.map(({ id, unitName, unitCode }) => ({ id, label: unitName, code: unitCode })) })
  }
  /** The brands are already loaded, but without their codes. */
  async function loadBrandCodes() {
    const brands = await api.getBrandListData()
    addOptions({
      brand: options.value.brand?.map((brand) => ({
        ...brand,
        code: brands.find(({ id }) => id === brand.id)?.brandCode,
      })),
    })
  }
  async function loadSpecs({ categoryIds, categoryName }: GoodsKind) {
    const specs = await api.getSizeAndColorData(categoryIds.split(',')[0], categoryName?.[0])
    for (const [code, values] of Object.entries(specs))
      addOptions({
        [code]: values.map(({ specValueCode, specValueName }) => ({ id: specValueCode, label: specValueName })),
      })
  }

  /** Loads all lists at the same time. Each is empty until it arrives. */
  function loadOptions(kind: GoodsKind) {
    for (const { fieldName, dictionaryJsonDto, propertyId } of fields.value) {
      if (dictionaryJsonDto)
        addOptions({
          [fieldName]: dictionaryJsonDto.ids.map((id, index) => ({ id, label: dictionaryJsonDto.paramName[index] })),
        })
      if (fieldName === 'Season' && propertyId) loadSeasons(propertyId).catch(showError)
    }
    loadUnits().catch(showError)
    loadBrandCodes().catch(showError)
    if (fields.value.some(({ fieldName }) => ['Size', 'Color'].includes(fieldName))) loadSpecs(kind).catch(showError)
  }

  return { options, loadOptions }
}

/**
 * The fields that a choice writes into the form. A style also sets its series and item, which stay empty if the service
 * refuses to return them. Without an answer, the style isn't chosen.
 */
export async function choose({ fieldName }: GoodsField, option: Option, t: Translate): Promise<GoodsForm> {
  if (fieldName !== 'Model') return chosen(fieldName, option)
  try {
    const relatives = await withLoading(t('loading', '加载中'), () =>
      orNothing(api.getRelateByModel(Number(option.id)), showError),
    )
    return {
      ...chosen('Model', option),
      ...chosen('Series', { id: relatives?.seriesId ?? '', label: relatives?.seriesPropertyValueName ?? '' }),
      ...chosen('Item', { id: relatives?.itemId ?? '', label: relatives?.itemPropertyValueName ?? '' }),
      ...chosen('Kind', { id: relatives?.kindId ?? '', label: relatives?.kindPropertyValueName ?? '' }),
    }
  } catch (error) {
    showError(error)
    return {}
  }
}
