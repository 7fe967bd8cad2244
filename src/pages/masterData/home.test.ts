import { afterEach, expect, test } from 'vitest'
import { openPage, plain } from '#test/openPage'
import './BasicDataPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

const node = (moduleCode: string, childNodes: object[] = []) => ({
  id: moduleCode.length,
  moduleCode,
  moduleName: moduleCode,
  systemId: 35,
  childNodes,
})
test.each([
  ['whoever sees shops sees suppliers', [node('APP-ShopData')], ['店铺', '供应商']],
  ['whatever stands below its module', [node('APP-ShopData', [node('edit')])], ['店铺', '供应商']],
  ['only what stands directly below counts', [node('group', [node('APP-ShopData')]), node('APP-StoreData')], ['仓库']],
])('the tiles of the master data follow the user’s modules: %s', async (_case, below, tiles) => {
  page = await openPage('pages/BasicData/index', {
    replies: { 'ModuleManagement/GetModulesTree': plain([node('APP-BasicData', below)]) },
  })
  expect([...document.querySelectorAll('.menu-tiles .tile')].map((tile) => tile.textContent?.trim())).toEqual(tiles)
})
