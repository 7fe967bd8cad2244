import { safeUrl } from '@/api'

interface Means {
  /** The online viewer's address, when the installation has one. */
  officeViewer: string
}

type Shown = { holds: 'site' | 'text'; src: string } | { pdf: string } | { missing: string; file?: string } | undefined

/** How a file is shown: 1 an office document, 2 a text, 3 a PDF. What can't be shown here can be opened outside. */
export function howToShow(type: number, previewUrl: string, { officeViewer }: Means): Shown {
  if (![1, 2, 3].includes(type)) return undefined
  const file = safeUrl(previewUrl)
  if (!file) return { missing: '文件地址缺失或不安全，无法打开' }
  if (type === 2) return { holds: 'text', src: file }
  if (type === 3) return { pdf: file }
  const viewer = safeUrl(officeViewer)
  if (!viewer) return { missing: '尚未设置在线文档查看服务', file }
  return { holds: 'site', src: `${new URL('/op/view.aspx', viewer)}?src=${encodeURIComponent(file)}` }
}
