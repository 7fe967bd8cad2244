/** The chart library. It comes with the first chart, or before, where one is likely to be opened next. */
export const loadCharts = () => import('./chartLibrary')
