import { onScopeDispose, shallowReactive, watch, type Ref } from 'vue'
import { usePageShown } from './shown'

interface Layer {
  close: () => void
  /** When it opened, as `performance.now()`. */
  openedAt: number
}

/** The open dialogs, popups and drawers above the pages: "back" closes the last one. */
export const layers = shallowReactive<Layer[]>([])

/** Lets "back" close a layer. Returns a function that removes the layer from the list. */
export function addLayer(close: () => void) {
  const layer = { close, openedAt: performance.now() }
  layers.push(layer)
  return () => {
    const index = layers.indexOf(layer)
    if (index >= 0) layers.splice(index, 1)
  }
}

/** For a popup with a visible flag: "back" sets it to false, unless another page covers the popup. */
export function useLayer(visible: Ref<boolean>) {
  const isPageShown = usePageShown()
  let removeLayer: (() => void) | undefined
  watch(
    () => visible.value && isPageShown.value,
    (open) => {
      removeLayer?.()
      removeLayer = open ? addLayer(() => (visible.value = false)) : undefined
    },
    { immediate: true, flush: 'sync' },
  )
  onScopeDispose(() => removeLayer?.())
}
