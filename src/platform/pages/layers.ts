import { onScopeDispose, shallowReactive, watch, type Ref } from 'vue'
import { usePageShown } from './shown'

interface Layer {
  close: () => void
}

/** Dialogs, popups and drawers above the pages: one back closes one of them. */
export const layers = shallowReactive<Layer[]>([])

/** Puts something on the way back. Returns the way to take it off again. */
export function addLayer(close: () => void) {
  const layer = { close }
  layers.push(layer)
  return () => {
    const index = layers.indexOf(layer)
    if (index >= 0) layers.splice(index, 1)
  }
}

/** For a popup with a visible flag: back sets it to false, unless another page covers it. */
export function useLayer(visible: Ref<boolean>) {
  const here = usePageShown()
  let leave: (() => void) | undefined
  watch(
    () => visible.value && here.value,
    (open) => {
      leave?.()
      leave = open ? addLayer(() => (visible.value = false)) : undefined
    },
    { immediate: true, flush: 'sync' },
  )
  onScopeDispose(() => leave?.())
}
