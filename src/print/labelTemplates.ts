import { call } from '@/api'

interface LabelTemplate {
  id: number
  templateName: string
  /** Designs of other types are for the office's own printers. */
  templateType?: number
}

/** The designs of labels that a Bluetooth printer can print, to choose from. */
export async function loadLabelTemplates() {
  const templates = await call.get<LabelTemplate[] | null>(
    'basicPort',
    'PrintTemplateManagement/GetTemplateListByUrl',
    {
      url: 'printBarCodeTemplate',
    },
  )
  return (templates ?? [])
    .filter(({ templateType }) => templateType === 1)
    .map(({ id, templateName }) => ({ id, templateName }))
}
