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
 * One row of a list: if it can't be drawn, it is missing, and the others stay. `of` is what it shows, in the list's own slot.
 * To scroll moves each row many times, and only one that shows something else is drawn again.
 */
export default defineComponent({
  props: {
    of: { type: null, required: true },
    index: { type: Number, required: true },
    slots: { type: Object, required: true },
    /** The slot as it is now: where the page gives another one, it says other things. */
    draw: { type: Function, default: undefined },
    /** How high a new row stands empty, until its turn comes; nothing if it can be drawn at once. */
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
