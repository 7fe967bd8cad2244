import { expect, test } from 'vitest'
import { howToShow } from './howToShow'

const file = 'https://oss.test/a.pdf?Signature=a%2Bb&Expires=1'
const means = { officeViewer: 'https://viewer.test' }

test.each([
  [
    1,
    file,
    means,
    {
      holds: 'site',
      src: 'https://viewer.test/op/view.aspx?src=https%3A%2F%2Foss.test%2Fa.pdf%3FSignature%3Da%252Bb%26Expires%3D1',
    },
  ],
  [1, file, { ...means, officeViewer: '' }, { missing: '尚未设置在线文档查看服务', file }],
  [2, file, means, { holds: 'text', src: file }],
  [3, file, means, { pdf: file }],
  [3, 'javascript:alert(1)', means, { missing: '文件地址缺失或不安全，无法打开' }],
  [4, file, means, undefined],
])('a document of type %i at %s is shown in the expected way', (type, url, means, shown) =>
  expect(howToShow(type, url, means)).toEqual(shown),
)
