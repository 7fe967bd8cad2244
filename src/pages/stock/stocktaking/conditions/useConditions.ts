import { computed, markRaw, reactive, ref, shallowRef } from 'vue'
import { call, showError, useTexts, rowsFrom, withLists } from '@/api'
import { tellFailure, usePagedList, type PagedList, type PageOfRows } from '@/components'
import { toast } from '@/platform'
import {
  choicesOf,
  conditionsOf,
  descriptionOf,
  faultOf,
  keyOf,
  limited,
  readConditions,
  shownAttributes,
  type Attribute,
  type Choice,
  type Choices,
  type Group,
  type Value,
} from './conditions'

export interface ConditionSettings {
  /** A conditions list whose values can't be chosen. */
  disabledData?: string
  /** How many attributes may have values; 0 for any number. */
  limitSelectNum?: number
  /** Offers fewer attributes. */
  isLimitData?: boolean
  /** Brands and categories that belong to the conditions whatever is chosen. */
  defaultBrandIds?: number[]
  defaultCategoryIds?: number[]
}

const service = 'BasFlterConfigApplication'

const valuesOf = (
  FlterGroupCode: string | undefined,
  { fieldName, infoFliterValue }: Pick<Attribute, 'fieldName' | 'infoFliterValue'>,
  SkipCount: number,
  MaxResultCount: number,
) =>
  call.get<PageOfRows<Value>>(
    'basicPort',
    `${service}/GetFilterItemValue`,
    {
      FlterGroupCode,
      FieldName: fieldName,
      IsEnabled: true,
      Seach: '',
      InfoFliterValue: infoFliterValue || 0,
      Sorting: '',
      SkipCount,
      MaxResultCount,
    },
    { lastKnown: true },
  )

/** The goods conditions that are being put together. They only take effect with `confirm`. */
export function useConditions(settings: ConditionSettings) {
  const t = useTexts('goodsConditions')
  const groups = ref<Group[]>([])
  const choices = ref<Choices>({})
  const activeKey = ref('')
  /** The values that were chosen when the attribute was opened stand first in its list. */
  const pinnedValues = ref<Value[]>([])

  const isTouched = ref(false)
  const isLoaded = ref(false)
  const failed = shallowRef<unknown>()

  const groupOf = (attribute: Attribute) =>
    groups.value.find((group) => group.configOutPutDtos.includes(attribute))?.flterGroupCode
  const attributes = computed(() => shownAttributes(groups.value, choices.value))
  const active = computed(() => attributes.value.find((attribute) => keyOf(attribute) === activeKey.value))

  const offeredValues = usePagedList<Value, string>({
    query: () => activeKey.value,
    async fetch({ skip, take }) {
      const attribute = active.value
      if (!attribute) return { items: [], totalCount: 0 }
      // The first values were loaded with the attribute itself.
      if (skip) return valuesOf(groupOf(attribute), attribute, skip, take)
      const items = attribute.crmFlterConfigItems ?? []
      return { items, totalCount: attribute.totalCount ?? items.length }
    },
  })
  const isIn = (values: Value[], { value }: Value) => values.some((other) => String(other.value) === String(value))
  const values: PagedList<Value> = {
    ...offeredValues,
    items: computed(() => [
      ...pinnedValues.value,
      ...offeredValues.items.value.filter((value) => !isIn(pinnedValues.value, value)),
    ]) as PagedList<Value>['items'],
  }

  const choice = computed<Choice>(() => choices.value[activeKey.value] ?? { values: [], isDel: false })
  function choose(change: Partial<Choice>) {
    choices.value[activeKey.value] = { ...choice.value, ...change }
    isTouched.value = true
  }

  async function load() {
    if (groups.value.length) return
    const answer = await call.get<Group[]>(
      'basicPort',
      `${service}/GetBasFlterConfigGroupForGoods`,
      { isEnabled: true, maxResultCount: 20 },
      { lastKnown: true },
    )
    const found = rowsFrom(answer).map((group) => withLists(group, 'configOutPutDtos'))
    groups.value = settings.isLimitData ? limited(found) : found
  }

  function open(attribute: Attribute | undefined) {
    activeKey.value = attribute ? keyOf(attribute) : ''
    pinnedValues.value = [...choice.value.values]
  }

  /** All brands or categories, each list loaded only once. */
  const valuesByField: Record<string, Promise<Value[]>> = {}
  async function withDefaults(fieldName: 'BrandId' | 'CategoryId', ids: number[] = []) {
    const attribute = groups.value
      .flatMap((group) => group.configOutPutDtos)
      .find((other) => other.fieldName === fieldName)
    if (!ids.length || !attribute) return {}
    valuesByField[fieldName] ??= valuesOf('General', { fieldName }, 0, 999_999).then(rowsFrom)
    const allValues = await valuesByField[fieldName].catch((error) => {
      delete valuesByField[fieldName]
      throw error
    })
    if (!allValues.length) delete valuesByField[fieldName]
    const { values: chosen = [], isDel = false } = choices.value[keyOf(attribute)] ?? {}
    const wanted = new Set([...ids.map(String), ...chosen.map(({ value }) => String(value))])
    return { [keyOf(attribute)]: { isDel, values: allValues.filter(({ value }) => wanted.has(String(value))) } }
  }

  const fixedChoices = computed(() => choicesOf(readConditions(settings.disabledData)))

  return reactive({
    t,
    attributes,
    active,
    choice,
    values: markRaw(values),
    isLoaded,
    failed,
    choose,
    open,
    countOf: (attribute: Attribute) => choices.value[keyOf(attribute)]?.values.length ?? 0,
    /** Whether the host has settled this value, or the attribute's text. */
    isFixed(value?: Value) {
      const fixedValues = fixedChoices.value[activeKey.value]?.values ?? []
      return value ? isIn(fixedValues, value) : fixedValues.length > 0
    },

    /** The choices that were made and not confirmed. */
    unconfirmed: computed(() => (isTouched.value ? choices.value : undefined)),

    forget: () => void (isTouched.value = false),

    /** Shows a conditions list, as an order keeps it, or the `unconfirmedChoices` if there are any. */
    async initData(storedConditions: Group[] | string | undefined, unconfirmedChoices?: Choices) {
      choices.value = {}
      isTouched.value = false
      failed.value = undefined
      try {
        await load()
      } catch (error) {
        failed.value = error
        return tellFailure(error)
      }
      choices.value = unconfirmedChoices ?? choicesOf(readConditions(storedConditions))
      isTouched.value = !!unconfirmedChoices
      open(attributes.value[0])
      isLoaded.value = true
      await offeredValues.refresh()
    },

    toggle(value: Value) {
      const oldValues = choice.value.values
      const newValues = isIn(oldValues, value)
        ? oldValues.filter((other) => String(other.value) !== String(value))
        : [...oldValues, value]
      // In the order of the list. Values that are no longer in the list after a refresh stay chosen.
      const listedValues = values.items.value.filter((other) => isIn(newValues, other))
      choose({ values: [...listedValues, ...newValues.filter((other) => !isIn(listedValues, other))] })
    },

    /** Returns the conditions and their text, or nothing if that fails: the user has then been told why. */
    async confirm() {
      try {
        const defaults = await Promise.all([
          withDefaults('BrandId', settings.defaultBrandIds),
          withDefaults('CategoryId', settings.defaultCategoryIds),
        ])
        const conditions = conditionsOf(groups.value, Object.assign({ ...choices.value }, ...defaults))
        const fault = faultOf(conditions, settings.limitSelectNum)
        isTouched.value = !!fault
        if (!fault) return { jsonValue: conditions, displayValue: descriptionOf(conditions) }
        toast(t(...fault))
      } catch (error) {
        showError(error)
      }
      return undefined
    },
  })
}
