import {
  defineComponent,
  h,
  onErrorCaptured,
  onScopeDispose,
  renderSlot,
  shallowRef,
  watch,
  type PropType,
  type Slots,
} from 'vue'
import { isDrawingError } from '@/platform'
import { inTurn } from './inTurn'

interface Part {
  of: unknown
  index: number
  slots: Slots
}
const Content = ({ of: row, index, slots }: Part) => renderSlot(slots, 'default', { row, index }, undefined, true)

/**
 * One row of a list: when it can't be rendered, only this row is missing. `of` is the item, rendered by the list's slot.
 * Scrolling moves each row many times, but it is only rendered again when its item changes.
 */
export default defineComponent({
  props: {
    of: { type: null, required: true },
    index: { type: Number, required: true },
    slots: { type: Object, required: true },
    /** The current slot: when the page passes another one, the content has changed. */
    draw: { type: Function, default: undefined },
    /** The height of the empty placeholder until this row's turn comes; undefined when it can be rendered at once. */
    emptyHeight: { type: Function as PropType<(index: number) => number | undefined>, default: undefined },
  },
  setup(props) {
    const height = shallowRef(props.emptyHeight?.(props.index))
    if (height.value) onScopeDispose(inTurn(() => (height.value = undefined)))
    const isBroken = shallowRef(false)
    watch(
      () => props.of,
      () => (isBroken.value = false),
    )
    onErrorCaptured((error, _instance, info) => {
      if (!isDrawingError(info)) return true
      console.error(error)
      isBroken.value = true
      return false
    })
    return () =>
      height.value
        ? h('div', { style: { height: `${height.value}px` } })
        : h('div', isBroken.value ? undefined : h(Content, { ...props }))
  },
})
