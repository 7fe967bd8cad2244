import { Fragment, type ComponentInternalInstance, type ComponentPublicInstance, type VNode } from 'vue'

/** Whether an error has kept a component from being rendered. Production builds name the place only by a number. */
export const isDrawingError = (info: string) =>
  /^(setup function|render function|component update)$|#runtime-(0|1|15)$/.test(info)

/** The component that a node renders; the first one of several siblings. */
const componentOf = (node?: VNode): ComponentInternalInstance | null | undefined =>
  node?.type === Fragment && Array.isArray(node.children)
    ? (node.children as VNode[]).map(componentOf).find((component) => component)
    : node?.component

/**
 * Whether a component is all that its ancestor shows. If such a component fails, there is neither a title bar nor a
 * back button.
 */
export function isWhole(failed: ComponentPublicInstance | null, { subTree }: ComponentInternalInstance) {
  for (let part = componentOf(subTree); part; part = componentOf(part.subTree)) if (part === failed?.$) return true
  return false
}
