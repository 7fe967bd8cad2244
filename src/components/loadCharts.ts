/** Loads the chart library: with the first chart, or earlier where a chart is likely to be opened next. */
export const loadCharts = () => import('./chartLibrary')
