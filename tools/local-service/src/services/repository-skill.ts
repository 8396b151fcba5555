// Skills installed in a repository: from the market, from another repository, or from an uploaded package.
import { create } from '@bufbuild/protobuf';
import { type InstalledSkill, InstalledSkillSchema, RepoSkillService } from '@corvantile/schema/extension';
import type { Service } from '../backend.ts';
import type { Member } from '../frame/access.ts';
import { leadsOut, packedFiles } from '../frame/packed-files.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { hashOf } from '../frame/sessions.ts';
import { slugOf } from '../frame/slug.ts';
import {
  installedSkills,
  installTarget,
  isInstalledFor,
  marketSkills,
  ownInstall,
} from '../records/extensions.ts';
import { checkHosted } from '../records/hosted-repositories.ts';
import { visibleRepository } from '../records/repositories.ts';
import { expectUpload } from '../records/uploads.ts';

const MB = 1024 * 1024;
/**
 * Limits the archive as it is sent, 52,428,800 bytes. The next limit is for its content once
 * unpacked, since a small archive can hold far more than its own size.
 */
const LARGEST_PACKAGE = 50 * MB;
const LARGEST_UNPACKED = 200 * MB;

/**
 * The source of a skill is required along with its place and slug. Fields that only some sources
 * have, such as `marketItemId` or `sourceUrl`, are optional.
 */
type NewSkill = Pick<InstalledSkill, 'repositoryId' | 'scope' | 'slug' | 'installSource'> &
  Partial<InstalledSkill>;

/**
 * The three sources differ in how they get slug, hash and size, and meet in `install`. An upload
 * takes two requests: `presignSkillUpload` announces the file, and `installSkillFromUploadedFile`
 * later picks it up from the store by its storage key.
 */
export const repositorySkillService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    // Compares slugs regardless of source, so an uploaded "lint" is refused while a "lint" from
    // the market is installed for the same user, repository and scope.
    const install = ({ org, user }: Member, skill: NewSkill) => {
      const isThere = installedSkills(store)
        .filter(isInstalledFor(user.id, skill.repositoryId, skill.scope))
        .some(({ slug }) => slug === skill.slug);
      if (isThere) throw problem('ALREADY_EXISTS', `The skill "${skill.slug}" is installed already`);
      // The caller's fields override the defaults before them, and the cleared `$typeName` at the
      // end makes `create` treat all of it as plain fields.
      return installedSkills(store).add(
        create(InstalledSkillSchema, {
          organizationId: org.id,
          installedBy: user.id,
          isEnabled: true,
          ...skill,
          $typeName: undefined,
        }),
      );
    };

    router.service(RepoSkillService, {
      listRepoSkills({ orgSlug, repositoryId, scope }, context) {
        const { org, user } = access.member(context, orgSlug);
        visibleRepository(store, org.id, user.id, repositoryId);
        return page(installedSkills(store).filter(isInstalledFor(user.id, repositoryId, scope)), {
          limit: 500,
        });
      },

      installSkillFromMarket({ orgSlug, repositoryId, marketItemId, scope }, context) {
        const member = access.member(context, orgSlug);
        installTarget(store, member, repositoryId, scope);
        // The market is asked for this organization, so an id that it doesn't offer there is not
        // found.
        const item = marketSkills(store, member.org.id).find(({ id }) => id === marketItemId);
        if (!item) throw notFound('Skill');
        // Slug and hash are copied from the market item at this moment. The size is made up of a
        // fixed part and the length of the description: 100 characters give 4,300. The length
        // needs `BigInt`, because adding a number to a bigint throws.
        return install(member, {
          repositoryId,
          scope,
          marketItemId,
          slug: item.slug,
          installSource: 'market',
          contentSha: item.contentSha,
          packageSize: 4_200n + BigInt(item.description.length),
        });
      },

      installSkillFromGitHub({ orgSlug, repositoryId, url, branch, path, scope }, context) {
        const member = access.member(context, orgSlug);
        installTarget(store, member, repositoryId, scope);
        // A text that doesn't parse gives an undefined protocol and is refused by the same
        // comparison. So are http and ssh addresses.
        if (URL.parse(url)?.protocol !== 'https:') throw invalid('Enter the https address of a repository');
        checkHosted(url);
        // A path inside the repository takes precedence over its address. Slashes or `.git` at the
        // end would spoil the last part, from which the slug is made: "tools/lint/" becomes
        // "tools/lint" and then "lint", and "team/lint.git" gives "lint" too.
        const folder = (path || url).replace(/(?<!\/)\/+$|\.git$/g, '');
        // The hash is taken from address, branch and path, not from files, so it changes only when
        // one of these three does.
        return install(member, {
          repositoryId,
          scope,
          slug: skillSlug(folder.split('/').at(-1) ?? ''),
          installSource: 'github',
          sourceUrl: url,
          contentSha: hashOf(`${url} ${branch} ${path}`),
          packageSize: 6_100n,
        });
      },

      updateSkill({ orgSlug, repositoryId, installId, isEnabled, pinnedVersion }, context) {
        const member = access.member(context, orgSlug);
        const skill = ownInstall(store, installedSkills(store).get(installId), member, repositoryId, 'Skill');
        // For the pinned version, undefined keeps the stored one, and an empty or zero value
        // removes the pin, because `||` turns it into undefined.
        return installedSkills(store).change(installId, {
          isEnabled: isEnabled ?? skill.isEnabled,
          pinnedVersion: pinnedVersion === undefined ? skill.pinnedVersion : pinnedVersion || undefined,
        });
      },

      uninstallSkill({ orgSlug, repositoryId, installId }, context) {
        const member = access.member(context, orgSlug);
        ownInstall(store, installedSkills(store).get(installId), member, repositoryId, 'Skill');
        installedSkills(store).remove(installId);
        return {};
      },

      presignSkillUpload({ orgSlug, repositoryId, filename, size }, context) {
        const { org, user } = access.member(context, orgSlug);
        visibleRepository(store, org.id, user.id, repositoryId);
        // Looks at the name alone and ignores case, so "Lint.TGZ" passes. The content is examined
        // by `checkPackage` once the file is there.
        if (!/\.(tar\.gz|tgz|zip)$/i.test(filename))
          throw invalid('A skill package is a .tar.gz, .tgz or .zip file');
        // The filename goes back to the client because the install request has to bring it again,
        // next to the storage key.
        return { ...expectUpload(backend, { filename, size }, LARGEST_PACKAGE), filename };
      },

      installSkillFromUploadedFile({ orgSlug, repositoryId, storageKey, filename, scope }, context) {
        const member = access.member(context, orgSlug);
        installTarget(store, member, repositoryId, scope);
        const file = store.files.get(storageKey);
        if (!file) throw invalid(`"${filename}" was not uploaded`);
        // Must come before `install`, so that a refused package leaves no record behind.
        checkPackage(filename, file.content);
        // The slug is the filename without its ending: "lint.tar.gz" gives the slug of "lint". The
        // hash is that of the base64 text, so hashing the raw bytes instead would no longer match
        // stored values. The size is that of the packed file.
        return install(member, {
          repositoryId,
          scope,
          slug: skillSlug(filename.replace(/\.(tar\.gz|tgz|zip)$/i, '')),
          installSource: 'upload',
          contentSha: hashOf(Buffer.from(file.content).toString('base64')),
          packageSize: BigInt(file.content.length),
        });
      },
    });
  },
};

/**
 * Refuses an empty slug, since installs are told apart by it and a second nameless skill would
 * clash with the first.
 */
function skillSlug(name: string): string {
  const slug = slugOf(name);
  if (!slug) throw invalid('The skill has no name');
  return slug;
}

function checkPackage(filename: string, content: Uint8Array): void {
  const files = packedFiles(content, LARGEST_UNPACKED);
  if (!files) throw invalid(`"${filename}" is not a packed archive. Choose a .tar.gz or .zip file.`);
  // `packedFiles` answers with nothing, with this text, or with the list of files. The text has to
  // be ruled out before `find` below, which strings don't have.
  if (files === 'too large') {
    throw invalid(
      `"${filename}" unpacks to more than ${LARGEST_UNPACKED / MB} MB. Leave out what the skill doesn’t need.`,
    );
  }
  // One entry that leads out of the folder is enough to refuse the package; the message names the
  // first.
  const stray = files.find(leadsOut);
  if (stray) {
    throw invalid(
      `"${filename}" holds "${stray.name}", which leads out of its folder. Pack the skill’s own folder alone.`,
    );
  }
}
