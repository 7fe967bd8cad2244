import {
  computed,
  defineComponent,
  h,
  onErrorCaptured,
  onScopeDispose,
  renderSlot,
  shallowRef,
  type PropType,
  type Slots,
} from 'vue'
import { isDrawingError } from '@/platform'
import { drawInTurn } from './drawInTurn'

interface Part {
  of: unknown
  slots: Slots
  place: { index: number }
}
/** Only slots that use the index depend on it. Otherwise a new row at the top would render all below it again. */
const Content = ({ of: row, slots, place }: Part) =>
  renderSlot(
    slots,
    'default',
    {
      row,
      get index() {
        return place.index
      },
    },
    undefined,
    true,
  )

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
    /** The classes of the row at an index, which depend on its neighbours: a new neighbour changes only the classes. */
    edges: { type: Function as PropType<(index: number) => string>, default: undefined },
    /** The height of the empty placeholder until this row's turn comes; undefined when it can be rendered at once. */
    emptyHeight: { type: Function as PropType<(index: number) => number | undefined>, default: undefined },
  },
  setup(props) {
    const height = shallowRef(props.emptyHeight?.(props.index))
    if (height.value) onScopeDispose(drawInTurn(() => (height.value = undefined)))
    /** The item that can't be rendered. If another item takes its place in the row, that item may be sound. */
    const broken = shallowRef<{ of: unknown }>()
    const isBroken = () => !!broken.value && broken.value.of === props.of
    onErrorCaptured((error, _instance, info) => {
      if (!isDrawingError(info)) return true
      console.error(error)
      broken.value = { of: props.of }
      return false
    })
    const shape = computed(() => props.edges?.(props.index))
    return () => {
      if (height.value) return h('div', { class: shape.value, style: { height: `${height.value}px` } })
      const { of: row, slots, draw } = props
      return h(
        'div',
        { class: shape.value },
        isBroken() ? undefined : h(Content, { of: row, slots, draw, place: props }),
      )
    }
  },
})
