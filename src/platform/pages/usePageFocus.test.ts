import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { h } from 'vue'
import PageStackView from '../PageStackView.vue'
import { pages } from './pages'
import { definePages, registerPages } from './registry'

const rows = { render: () => ['11', '12', '13'].map((row) => h('button', row)) }
const search = { render: () => h('input'), mounted: () => document.querySelector('input')!.focus() }
registerPages(
  definePages('focus', {
    rows: { load: async () => ({ default: rows }) },
    row: { load: async () => ({ default: rows }), style: { navigationBarTitleText: '明细' } },
    search: { load: async () => ({ default: search }) },
  }),
)
const settled = () => new Promise((resolve) => setTimeout(resolve))
const inFocus = () => document.activeElement?.textContent || document.activeElement?.getAttribute('aria-label')

let screen: ReturnType<typeof mount>
beforeEach(async () => {
  await pages.root.relaunch('focus/rows')
  screen = mount(PageStackView, { props: { stack: pages.root }, attachTo: document.body })
  await settled()
  screen.findAll('button')[1].element.focus()
})
afterEach(() => screen.unmount())

test('the keyboard focus returns to the row that was opened when the user goes back', async () => {
  await pages.root.open('focus/row')
  await settled()
  expect(document.activeElement?.getAttribute('aria-label')).toBe('明细')
  await pages.root.back()
  await settled()
  expect(inFocus()).toBe('12')
})

test('an opening page takes the focus neither from its own field nor from a user typing beside it', async () => {
  await pages.root.open('focus/search')
  await settled()
  expect(document.activeElement?.matches('input')).toBe(true)
  await pages.root.back()
  await settled()

  const beside = document.createElement('div')
  beside.className = 'page'
  beside.innerHTML = '<input />'
  document.body.append(beside)
  const field = beside.querySelector('input')!
  screen.unmount()
  const pane = document.body.appendChild(document.createElement('div'))
  screen = mount(PageStackView, { props: { stack: pages.root }, attachTo: pane })
  field.focus()
  await pages.root.open('focus/row')
  await settled()
  expect(document.activeElement).toBe(field)
  beside.remove()
})
