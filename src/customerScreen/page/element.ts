type Child = Node | string | false | undefined

/** An element with its class and content. Texts stay texts. */
export function element<K extends keyof HTMLElementTagNameMap>(tag: K, className = '', ...children: Child[]) {
  const made = document.createElement(tag)
  if (className) made.className = className
  made.append(...children.filter((child): child is Node | string => !!child))
  return made
}

/** Pictures and films come from the web, and from nowhere else. */
export function webAddress(address: string) {
  try {
    const url = new URL(address, location.href)
    return /^https?:$/.test(url.protocol) ? url.href : undefined
  } catch {
    return undefined
  }
}
