type Child = Node | string | false | undefined

/** Creates an element with a class and content. Texts are never parsed as HTML. */
export function element<K extends keyof HTMLElementTagNameMap>(tag: K, className = '', ...children: Child[]) {
  const node = document.createElement(tag)
  if (className) node.className = className
  node.append(...children.filter((child): child is Node | string => !!child))
  return node
}

/** Pictures and films are only loaded by http(s). */
export function webAddress(address: string) {
  try {
    const url = new URL(address, location.href)
    return /^https?:$/.test(url.protocol) ? url.href : undefined
  } catch {
    return undefined
  }
}
