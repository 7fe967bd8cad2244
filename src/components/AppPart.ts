import { defineComponent, h, onErrorCaptured, shallowRef, watch, type FunctionalComponent } from 'vue'
import { isDrawingError } from '@/platform'

const Content: FunctionalComponent = (_props, { slots }) => slots.default?.()

/** One of many, such as a row: if it can't be drawn, it is missing, and the others stay. `of` is what it shows. */
export default defineComponent({
  props: { of: { type: null, required: true } },
  setup(props, { slots }) {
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
    return () => (isBroken.value ? undefined : h(Content, null, slots))
  },
})
