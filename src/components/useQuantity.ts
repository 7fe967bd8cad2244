import { computed, onScopeDispose, ref, type Ref } from 'vue'
import { useTexts } from '@/api'
import { FLOAT_CALC, typedNumber } from '@/common'
import { toast } from '@/platform'
import { scanGuard } from './scanGuard'

export interface QuantityBounds {
  min?: number
  max?: number
  decimalLen?: number
  /** How much one tap adds or subtracts. */
  step?: number
}

/**
 * A quantity that can be tapped and typed. Until the user pauses, the entered number counts and not the model: the page may
 * still be processing the last tap, and the next one must not start from the old number.
 * An emptied field gets its number back, or becomes 0 with `emptyIsZero`.
 */
export function useQuantity(
  quantity: Ref<number>,
  bounds: () => Required<QuantityBounds>,
  { emptyIsZero = false } = {},
) {
  const t = useTexts('ShopTools')
  const draft = ref<string | number>()
  const shownQuantity = computed(() => draft.value ?? quantity.value)
  let pause: ReturnType<typeof setTimeout> | undefined
  let quantityAtFocus = 0
  const checkKey = scanGuard<number>()

  function setQuantity(next: number) {
    draft.value = next
    if (next !== quantity.value) quantity.value = next
  }

  function settle() {
    clearTimeout(pause)
    pause = setTimeout(() => (draft.value = undefined), 500)
  }
  onScopeDispose(() => clearTimeout(pause))

  /** The field's number, also while it is empty. */
  function enteredQuantity(least = -Infinity) {
    const number = parseFloat(String(shownQuantity.value))
    return Number.isNaN(number) ? (emptyIsZero ? 0 : quantityAtFocus) : Math.max(number, least)
  }

  /**
   * Selects the number on each tap, so that typing replaces it: otherwise a second tap would only set the cursor, and
   * 12 become 1,152.
   */
  const select = ({ target }: Event) => (target as HTMLInputElement).select()

  return {
    shownQuantity,
    step(by: 1 | -1) {
      const { min, max, step } = bounds()
      setQuantity(Math.min(Math.max(FLOAT_CALC.add(Number(shownQuantity.value), by * step), min), max))
      settle()
    },

    focus(event: Event) {
      clearTimeout(pause)
      quantityAtFocus = Number(shownQuantity.value)
      select(event)
    },
    select,

    type(event: Event) {
      const { min, max, decimalLen } = bounds()
      const input = event.target as HTMLInputElement
      const typedQuantity = Number(input.value)
      // The lower bound is applied after the last digit: "1" may become "12".
      typedNumber(input, { max, min: Math.min(min, 0), decimalLen })
      const key = checkKey(event, enteredQuantity())
      if (key.isScan) input.value = String(key.before)
      else if (!key.isFast && typedQuantity > max) toast(t('atMost', '最多 {0}', max))
      if ((input.value || emptyIsZero) && Number(input.value) >= min) setQuantity(Number(input.value))
      draft.value = input.value
    },

    leave() {
      if (draft.value === undefined) return
      setQuantity(enteredQuantity(bounds().min))
      settle()
    },
  }
}
