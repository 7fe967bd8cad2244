import {
  analysisByDay,
  analysisTotal,
  byBrand,
  byCategory,
  byGoods,
  byProperty,
  bySpec,
} from '../../book/productAnalysis'
import { updatedNow } from '../../book/salesByTime'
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
