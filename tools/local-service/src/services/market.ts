// The market: skills and MCP server templates that repositories can install.
import { MarketService } from '@corvantile/schema/extension';
import type { Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { marketSkills } from '../records/extensions.ts';
import { MARKET_MCP_SERVERS } from '../records/market.ts';

/**
 * Lists what can be installed, filtered by category and search text. Skills come from the store
 * and depend on the organisation, while the server templates are one fixed list for everybody.
 * Both methods search through matches.
 */
export const marketService: Service = {
  routes(router, { store, access }) {
    router.service(MarketService, {
      listMarketSkills({ orgSlug, query, category }, context) {
        const { org } = access.member(context, orgSlug);
        const found = marketSkills(store, org.id).filter(
          (skill) =>
            (!category || skill.category === category) &&
            matches(query, skill.slug, skill.displayName, skill.description),
        );
        return page(found);
      },

      listMarketMcpServers(request, context) {
        // Called only for its membership check, since the templates don't differ between
        // organisations.
        access.member(context, request.orgSlug);
        const found = MARKET_MCP_SERVERS.filter(
          (server) =>
            (!request.category || server.category === request.category) &&
            matches(request.query, server.slug, server.name, server.description),
        );
        return page(found, request);
      },
    });
  },
};

/**
 * The query has to occur as a whole in one of the texts; words spread over name and description
 * don't match. A missing or blank query matches everything.
 */
function matches(query = '', ...texts: string[]): boolean {
  const wanted = query.trim().toLowerCase();
  return texts.some((text) => text.toLowerCase().includes(wanted));
}
