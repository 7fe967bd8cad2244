import type { ObjectDirective } from 'vue'

const lock = (element: HTMLElement, { value }: { value: boolean }) => void element.toggleAttribute('inert', value)

/**
 * Locks a part of a page: `<div v-locked="isEnding">`. Old web views don't know `inert`, and would get `inert="false"`
 * from Vue. In these web views the base style blocks the taps.
 */
export const vLocked: ObjectDirective<HTMLElement, boolean> = { beforeMount: lock, updated: lock }
