import { createApp, type Component } from 'vue'
import { addLayer } from '@/platform'

let closeOpen = () => {}

/**
 * Shows one panel above everything, in place of an open one. "Back" closes the panel, as its own button does. Returns
 * the function that closes it.
 */
export function showPanel(panel: Component, props: { onClose?: () => void; [name: string]: unknown }): () => void {
  closeOpen()
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp(panel, { onClose: () => close(), ...props })
  const leave = addLayer(() => (props.onClose ?? close)())
  let open = true
  function close() {
    if (!open) return
    open = false
    leave()
    app.unmount()
    place.remove()
  }
  app.mount(place)
  closeOpen = close
  return close
}
