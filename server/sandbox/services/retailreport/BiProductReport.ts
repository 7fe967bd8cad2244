import { analysisByDay, analysisTotal, byBrand, byCategory, byGoods, byProperty, bySpec } from '../../book/analysis'
import { updatedNow } from '../../book/byTime'
import { service } from '../../service'

export default service(['APPBI'], {
  GetUpdateDateTime: updatedNow,
  GetProductAnalysisInfoTotal: analysisTotal,
  GetProductAnalysisInfoTotalDayList: analysisByDay,
  GetProductAnalysisInfoPage: byGoods,
  GetProductCategoryAnalysisPage: byCategory,
  GetProductBrandAnalysisPage: byBrand,
  GetProductPropertyAnalysisPage: byProperty,
  GetProductSpecAnalysisPage: bySpec,
})
