import { createApp, type Component } from 'vue'
import { addLayer } from '@/platform'

let closeOpen = () => {}

/** Shows one panel above everything; an open one gives way. Back closes it like its own button. Returns the way to close it. */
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
